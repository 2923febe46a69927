#pragma once

#include "gui/dialogs/messages/MessageAreaVM.h"
#include "gui/framework/ObjectListModel.h"
#include "programs/shaft/softfoot/SoftfootFSM.h"
#include "scene/Scene.h"

namespace Kavrel::Orvo::Shaft {

class SoftfootProgram;

// What the three pages of the soft foot program share.
class SoftfootPageVM : public ViewModelBase, public IMessager {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::Scene* Scene READ GetScene CONSTANT)
  // SoftfootValueBoxVMs.
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* ValueVMs READ ValueVMs CONSTANT)
  NOTIFIED(QString, Message)
  // Every slot has a device.
  NOTIFIED_READONLY(bool, CanTakeValue)
  COMMAND(BackCommand, [this] { Send(SoftfootFSMEvent::Exit); })
  COMMAND(ChooseUnitsCommand, [this] { ChooseUnits(); })

 public:
  explicit SoftfootPageVM(SoftfootProgram& owner) : Owner(owner) {}

  void OnEnter() override;
  double Opacity() const override { return 0.4; }

 protected:
  // The lexicon key of the page's message; null for no message.
  virtual char const* MessageKey() const { return nullptr; }
  // Called in every frame.
  virtual void UpdateMessage();
  // Also the message and the commands.
  void UpdateDetectorStatus();
  void Send(SoftfootFSMEvent event);
  bool AreUnitsUpright() const;

  SoftfootProgram& Owner;

 private:
  Scene* GetScene() const;
  ObjectListModelBase* ValueVMs() const;
  void ChooseUnits();
};

}  // namespace Kavrel::Orvo::Shaft
