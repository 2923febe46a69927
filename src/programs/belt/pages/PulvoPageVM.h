#pragma once

#include "gui/dialogs/messages/MessageAreaVM.h"
#include "programs/belt/PulvoFSM.h"
#include "scene/Scene.h"

namespace Kavrel::Orvo {
struct ApplicationServices;
}

namespace Kavrel::Orvo::Pulvo {

class PulvoProgram;

// What the prepare page and the measurement page share: the 3D scene, the choice of the device and the message.
class PulvoPageVM : public ViewModelBase, public IMessager {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::Scene* MainScene READ MainScene CONSTANT)
  NOTIFIED(QString, Message)
  // Product name and serial number; empty while no device is selected.
  NOTIFIED_READONLY(QString, DetectorName)
  NOTIFIED_READONLY(bool, HasLowBattery)
  COMMAND(ShowDetectorList, [this] { ShowDetectors(); })
  COMMAND(
      ReportCommand, [this] { Send(PulvoFSMEvent::Report); }, [this] { return HasResult(); })

 public:
  PulvoPageVM(ApplicationServices const& services, PulvoProgram& owner) : m_Services(services), m_Owner(owner) {}

  void OnEnter() override;
  double Opacity() const override { return 1; }
  Scene* MainScene() const;

 protected:
  void Send(PulvoFSMEvent event);
  bool HasResult() const;
  // Asks for the second "Face to groove" once there is one, since it would count as 0.
  QString MissingWidthText() const;

  ApplicationServices const& m_Services;
  PulvoProgram& m_Owner;

 private:
  void ShowDetectors();
  void UpdateDetector();
};

}  // namespace Kavrel::Orvo::Pulvo
