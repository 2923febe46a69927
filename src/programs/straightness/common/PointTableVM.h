#pragma once

#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"
#include "programs/straightness/StraightnessContext.h"

namespace Kavrel::Orvo::Straightness {

// One position of a point table. It stays in the table and shows whichever point is at that position.
class ResultTableRow : public QObject {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(int Index MEMBER Index CONSTANT)
  Q_PROPERTY(int Number MEMBER Number NOTIFY Changed)
  Q_PROPERTY(QString Name MEMBER Name NOTIFY Changed)
  Q_PROPERTY(double Distance MEMBER Distance NOTIFY Changed)
  Q_PROPERTY(bool CanSubmitDistance MEMBER CanSubmitDistance NOTIFY Changed)
  Q_PROPERTY(double V MEMBER V NOTIFY Changed)
  Q_PROPERTY(double H MEMBER H NOTIFY Changed)
  Q_PROPERTY(bool VerticalWithinTolerance MEMBER VerticalWithinTolerance NOTIFY Changed)
  Q_PROPERTY(bool HorizontalWithinTolerance MEMBER HorizontalWithinTolerance NOTIFY Changed)
  Q_PROPERTY(bool IsReference MEMBER IsReference NOTIFY Changed)
  Q_PROPERTY(bool CanToggleReference MEMBER CanToggleReference NOTIFY Changed)

 public:
  explicit ResultTableRow(int index) : Index(index) {}

  int const Index;  // the position; counts from 1
  QUuid Id;
  int Number = 0;  // as the user sees it: points that the table leaves out have one, too
  QString Name;
  double Distance = NAN;  // as typed, while the keypad is open
  bool CanSubmitDistance = false;
  double V = NAN, H = NAN;
  bool VerticalWithinTolerance = true, HorizontalWithinTolerance = true;
  bool IsReference = false, CanToggleReference = false;

  Q_SIGNAL void Changed();
};

// The points by distance, with one active row whose distance can be typed. Base of the prepare and the result table.
class PointTableVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Rows READ GetRows CONSTANT)
  // Counts from 0; -1 in an empty table.
  NOTIFIED_READONLY(int, ActiveIndex, -1)
  NOTIFIED_READONLY(bool, CanEditDistances)
  NOTIFIED_READONLY(bool, HasInvalidDistance)
  // One is stored that was typed in its row.
  NOTIFIED(bool, HasTypedDistance)
  // The keypad types the distance of the active row.
  NOTIFIED_READONLY(bool, OpenDistanceKeyboard)
  NOTIFIED_READONLY(bool, UseVerticalTolerance)
  NOTIFIED_READONLY(bool, UseHorizontalTolerance)
  NOTIFIED_READONLY(bool, RefColumnActive)
  NOTIFIED(bool, ShowName)
  // With the position of a row, counted from 0. An open keypad follows the active row.
  COMMAND(SelectRowCommand, [this](QVariant const& position) { MoveTo(position.toInt(), OpenDistanceKeyboard()); })
  COMMAND(EditDistanceCommand, [this](QVariant const& position) { MoveTo(position.toInt(), true); })
  COMMAND(EditNextDistanceCommand, [this] { MoveTo(ActiveIndex() + 1, true); })
  COMMAND(CloseAndSubmitCommand, [this] { CloseAndSubmit(); })

 public:
  // A reference mode may leave points out of its result. Where they are edited or measured, all must be listed.
  enum class Listing { AllPoints, ResultOnly };

  explicit PointTableVM(StraightnessContext const& context, Listing listing = Listing::AllPoints)
      : m_Context(context), m_Listing(listing) {}

  void OnEnter() override;
  void OnExit() override;

  ObjectListModel<ResultTableRow> Rows;
  ResultTableRow* ActiveRow() const { return Rows.At(ActiveIndex()); }
  int PositionOf(QUuid const& id, int otherwise) const;
  // Limited to the rows that there are.
  void SetActiveRow(int position);
  // Also raised after each update of the rows; never for an empty table.
  Event<> ActiveRowChanged;
  // The user has tapped the row of this point, and not its distance. It becomes the active one, unless it already is.
  Event<QUuid const&> RowTapped;

  Q_INVOKABLE void TypeDistance(double distance);
  void CloseAndSubmit();
  // The keypad starts with this distance.
  Q_SIGNAL void editingStarted(double distance);

 protected:
  StraightnessContext const& m_Context;

 private:
  ObjectListModelBase* GetRows() { return &Rows; }
  std::vector<StraightnessResultPoint> Points() const;
  void UpdateTable();
  void MoveTo(int position, bool opensKeyboard);
  void SaveLastPoint();
  bool HasMovedValue() const;

  Listing const m_Listing;
  std::vector<QUuid> m_Order;  // of the points that had a distance when the keypad opened
  // Where a point with a distance was deleted on this visit. The next one that gets a distance takes its place in
  // m_Order.
  int m_Deleted = -1;
};

}  // namespace Kavrel::Orvo::Straightness
