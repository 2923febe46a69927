#pragma once

#include "gui/framework/ViewModelBase.h"
#include "platform/RuntimeDevice.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/service/ServiceFSM.h"

namespace Kavrel::Orvo::Service {

class ServiceMenuVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Service/ServiceMenu.qml")
  // Only the newer display unit has a set-up page.
  NOTIFIED_READONLY(bool, IsOrvoRud)
  // The parameter names a tool, such as "TestBench".
  COMMAND(StartServiceProgramCommand, [this](QVariant const& name) { StartServiceProgram(name.toString()); })
  COMMAND(BackCommand, [this] { m_Owner.Fire(ServiceFSMEvent::Home); })

 public:
  ServiceMenuVM(ApplicationServices const& services, ServiceFSM& owner)
      : m_IsOrvoRud(RuntimeDevice(services.Host).IsOrvoRud()), m_Owner(owner) {}

 private:
  void StartServiceProgram(QString const& name);

  ServiceFSM& m_Owner;
};

}  // namespace Kavrel::Orvo::Service
