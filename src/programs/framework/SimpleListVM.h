#pragma once

#include <QPointer>
#include <QSet>
#include <algorithm>
#include <concepts>
#include <set>

#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"
#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo {

// What a program's model offers to a list of its points. An index is the row's number minus one.
template <class TData>
class ICollectionModel {
 public:
  virtual ~ICollectionModel() = default;

  // The points in order; the pointers stay the same as long as a point exists.
  virtual QList<TData*> PointsCollection() const = 0;
  Event<> PointsChanged;
  // Indices of points that the model keeps but the list does not show.
  virtual QList<int> GetDeletedPoints() const { return {}; }
  // The index that the model itself has for a row of the list.
  int GetCorrectIndex(int index) const {
    QList<int> const points = GetDeletedPoints();
    for (int const hidden : std::set(points.begin(), points.end())) index += hidden <= index;
    return index;
  }
  virtual void DeletePoint(int index) = 0;
  virtual QString GetComment(int index) const = 0;
  virtual void SetComment(int index, QString const& comment) = 0;
};

// A row of a list of points: number, note, and whether it is the selected one.
class PointVMBase : public VM {
  Q_OBJECT
  QML_NAMED_ELEMENT(PointVM)
  QML_UNCREATABLE("Lists make their rows")
  NOTIFIED(int, PointNum)
  NOTIFIED(bool, IsSelected)
  Q_PROPERTY(QString NoteText READ NoteText WRITE SetNoteText NOTIFY NoteTextChanged)
  Q_PROPERTY(bool HasNote READ HasNote NOTIFY NoteTextChanged)

 public:
  QString const& NoteText() const { return m_NoteText; }
  void SetNoteText(QString const& text) { SetField(m_NoteText, text, "NoteText"); }
  bool HasNote() const { return !m_NoteText.isEmpty(); }

  Q_SIGNAL void NoteTextChanged();

 private:
  QString m_NoteText;
};

template <class TPoint>
class PointVM : public PointVMBase {
 public:
  virtual void SetDataPoint(TPoint* point) { m_DataPoint = point; }
  TPoint* DataPoint() const { return m_DataPoint; }

 private:
  TPoint* m_DataPoint = nullptr;
};

// A program's points as numbered rows, of which at most one is selected. The list follows its model.
class SimpleListVMBase : public VM {
  Q_OBJECT
  QML_NAMED_ELEMENT(SimpleListVM)
  QML_UNCREATABLE("View models come from C++")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* PointsCollection READ GetPointsCollection CONSTANT)
  // With the row as its parameter.
  COMMAND(EraseCommand, [this](QVariant const& row) { Erase(RowOf(row)); })
  COMMAND(EditCommentCommand, [this](QVariant const& row) { EditComment(RowOf(row)); })

 public:
  // A longer list shows the existing comments, but new ones cannot be added.
  static constexpr int MaxCommentedRows = 500;

  explicit SimpleListVMBase(ApplicationServices const& services) : m_Services(services) {}

 protected:
  virtual void OnPointsChanged() {}
  virtual void DeletePoint(int index) = 0;
  virtual QString GetComment(int index) const = 0;
  virtual void SetComment(int index, QString const& comment) = 0;
  void Follow(PointVMBase& row);

 private:
  virtual ObjectListModelBase* GetPointsCollection() = 0;
  static PointVMBase* RowOf(QVariant const& row) { return qobject_cast<PointVMBase*>(row.value<QObject*>()); }
  void Erase(PointVMBase* row);
  void EditComment(PointVMBase* row);

  ApplicationServices const& m_Services;
  Subscription m_CommentClosed;
};

// TPointVM is a PointVM<TData>, or a class with the same two members when views need its type.
template <class TData, std::derived_from<PointVMBase> TPointVM>
class SimpleListVM : public SimpleListVMBase {
 public:
  using SimpleListVMBase::SimpleListVMBase;

  // Rows stay when the model is set to null.
  void SetModel(ICollectionModel<TData>* model) {
    if (model == m_Model) return;
    m_Model = model;
    m_PointsChanged = model ? model->PointsChanged.Subscribe([this] { Update(); }) : Subscription();
    if (!model) return;
    PointsCollection.Clear();
    Update();
  }

  ObjectListModel<TPointVM> PointsCollection;

 protected:
  void DeletePoint(int index) override {
    if (m_Model) m_Model->DeletePoint(index);
  }
  QString GetComment(int index) const override { return m_Model ? m_Model->GetComment(index) : QString(); }
  void SetComment(int index, QString const& comment) override {
    if (m_Model) m_Model->SetComment(index, comment);
  }

 private:
  ObjectListModelBase* GetPointsCollection() override { return &PointsCollection; }

  QList<TData*> ShownPoints() const {
    QList<int> const indices = m_Model->GetDeletedPoints();
    QSet<int> const hidden(indices.begin(), indices.end());
    QList<TData*> const points = m_Model->PointsCollection();
    QList<TData*> shown;
    for (int i = 0; i < points.size(); ++i) {
      if (!hidden.contains(i)) shown << points[i];
    }
    return shown;
  }

  // Rows of points that are still there stay the same objects.
  void Update() {
    QList<TData*> const points = ShownPoints();
    QSet<TData*> const known(points.begin(), points.end());
    for (int i = PointsCollection.Count() - 1; i >= 0; --i) {
      if (!known.contains(PointsCollection.At(i)->DataPoint())) PointsCollection.RemoveAt(i);
    }
    for (int i = 0; i < points.size(); ++i) {
      if (i == PointsCollection.Count() || PointsCollection.At(i)->DataPoint() != points[i]) {
        auto row = std::make_unique<TPointVM>();
        row->SetDataPoint(points[i]);
        row->SetNoteText(m_Model->GetComment(i));
        Follow(*row);
        PointsCollection.Insert(i, std::move(row));
      }
      PointsCollection.At(i)->SetPointNum(i + 1);
    }
    OnPointsChanged();
  }

  ICollectionModel<TData>* m_Model = nullptr;
  Subscription m_PointsChanged;
};

}  // namespace Kavrel::Orvo
