#pragma once

#include "app/developer/PropertyReadWrite.h"
#include "app/developer/RunDemoDetector.h"
#include "app/developer/TestInproc.h"
#include "devices/services/devices/DeviceManager.h"
#include "gui/framework/ObjectListModel.h"

namespace Kavrel::Orvo {

// A switch or a number that developers change while the application runs.
class DeveloperValueVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString Name MEMBER m_Name CONSTANT)
  Q_PROPERTY(QString Range MEMBER m_Range CONSTANT)  // empty: any value
  Q_PROPERTY(bool IsSwitch READ IsSwitch CONSTANT)
  Q_PROPERTY(double Value READ Value WRITE SetValue NOTIFY ValueChanged)

 public:
  explicit DeveloperValueVM(SimulationValue const& value);

  bool IsSwitch() const { return m_IsSwitch; }
  double Value() const { return m_Get(); }
  void SetValue(double value);
  Q_SIGNAL void ValueChanged();

 private:
  QString m_Name, m_Range;
  bool m_IsSwitch = true;
  std::function<double()> m_Get;
  std::function<void(double)> m_Set;
};

// The page on which developers try out devices, real and simulated.
class DeveloperVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/App/DeveloperPage.qml")
  Q_PROPERTY(Kavrel::Orvo::PropertyReadWrite* Panel READ Panel CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::GUILogger* LoggerS READ LoggerS CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::GUILogger* LoggerM READ LoggerM CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::GUILogger* LoggerPubSub READ LoggerPubSub CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::GUILogger* LoggerReqResp READ LoggerReqResp CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* DemoValues READ DemoValues CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* TestValues READ TestValues CONSTANT)

 public:
  // Begins with the device in the first slot, if there is one. Without test devices there are no test settings.
  DeveloperVM(IMessageProxy& proxy, DeviceManager const& devices, DemoSettings& demoSettings,
              TestSettings* testSettings);

  PropertyReadWrite* Panel() { return &m_Panel; }
  GUILogger* LoggerS() { return &m_Detectors.LoggerS; }
  GUILogger* LoggerM() { return &m_Detectors.LoggerM; }
  GUILogger* LoggerPubSub() { return &m_Queues.LoggerPubSub; }
  GUILogger* LoggerReqResp() { return &m_Queues.LoggerReqResp; }
  ObjectListModelBase* DemoValues() { return &m_DemoValues; }
  ObjectListModelBase* TestValues() { return &m_TestValues; }

  void OnExit() override { m_Panel.OnExit(); }

 private:
  PropertyReadWrite m_Panel;
  RunDemoDetector m_Detectors;
  TestInproc m_Queues;
  ObjectListModel<DeveloperValueVM> m_DemoValues, m_TestValues;
};

}  // namespace Kavrel::Orvo
