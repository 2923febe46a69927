#pragma once

#include "gui/dialogs/input/InputFieldVM.h"
#include "gui/dialogs/messages/MessageAreaVM.h"
#include "programs/geometry/GeoBaseContext.h"

namespace Kavrel::Orvo::GeoBase {

// The number of points, the kind of foundation and the distances between the points.
class PreparePageVM : public ViewModelBase, public IMessager {
  Q_OBJECT
  VIEW("Orvo/Geometry/PreparePage.qml")
  Q_PROPERTY(Kavrel::Orvo::Scene* Scene READ GetScene CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* MeasurePointDistances READ GetDistances CONSTANT)
  Q_PROPERTY(QStringList PointNumbers READ PointNumbers CONSTANT)
  // Indices into PointNumbers, and of the FoundationType.
  NOTIFIED_READONLY(int, CurrentPointsIndex)
  NOTIFIED_READONLY(int, SelectedFoundationType)
  NOTIFIED_READONLY(bool, IsInputFieldsVisible)
  // Whether the user may choose them.
  NOTIFIED_READONLY(bool, NumberOfPointsConfiguration)
  NOTIFIED_READONLY(bool, FoundationTypeConfiguration)
  // Says that some distances are missing; else empty.
  NOTIFIED_READONLY(QString, Message)
  COMMAND(HideShowInputFields, [this] { ToggleInputFields(); })
  COMMAND(OpenAppSettingsCommand, [this] { OpenAppSettingsDialog(); })
  COMMAND(EnterDistancesCommand, [this] { EnterDistances(); })
  COMMAND(MeasureCommand, [this] { m_Context.Fsm.Fire(GeoBaseFSMEvent::Measure); })

 public:
  explicit PreparePageVM(GeoBaseContext const& context) : m_Context(context) {}

  void OnEnter() override;

  QStringList PointNumbers() const;
  // Asks first when readings would be lost.
  Q_INVOKABLE void SelectNumberOfMeasurePoints(int count);
  Q_INVOKABLE void SelectFoundation(int type);

  ObjectListModel<InputFieldVM> MeasurePointDistances;

 private:
  Orvo::Scene* GetScene() const { return &m_Context.Scene; }
  ObjectListModelBase* GetDistances() { return &MeasurePointDistances; }
  void AddFields();
  void ShowSpacings();
  void Update();
  void EnterDistances();
  void CloseKeyboard();
  void ToggleInputFields();
  void OpenAppSettingsDialog();

  GeoBaseContext const& m_Context;
  std::vector<Subscription> m_FieldChanges;
};

}  // namespace Kavrel::Orvo::GeoBase
