#pragma once

#include "gui/framework/ViewModelBase.h"
#include "programs/framework/ApplicationServices.h"
#include "programs/service/ServiceFSM.h"

namespace Kavrel::Orvo::Service {

// Base of the pages that the service menu opens.
class ServicePage : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  COMMAND(BackCommand, [this] { Owner.Fire(ServiceFSMEvent::Main); })

 public:
  ServicePage(ApplicationServices const& services, ServiceFSM& owner) : Services(services), Owner(owner) {}

 protected:
  ApplicationServices const& Services;
  ServiceFSM& Owner;
};

}  // namespace Kavrel::Orvo::Service
