#pragma once

#include "gui/framework/ViewModelBase.h"
#include "programs/shaft/ShaftProgramContext.h"

Q_MOC_INCLUDE("programs/shaft/scene/ShaftSceneFSM.h")

namespace Kavrel::Orvo::Shaft {

// Base of the pages that edit the setup in front of its scene.
class SetupPageVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::Shaft::ShaftSceneFSM* Scene READ Scene CONSTANT)

 public:
  ShaftSceneFSM* Scene() const { return &m_Context.Scene; }

 protected:
  explicit SetupPageVM(ShaftProgramContext const& context) : m_Context(context), m_Model(context.DataModel) {}

  void Send(ShaftFSMEvent event) { m_Context.Program.SendEvent(event); }

  ShaftProgramContext const& m_Context;
  ShaftDataModel& m_Model;
};

}  // namespace Kavrel::Orvo::Shaft
