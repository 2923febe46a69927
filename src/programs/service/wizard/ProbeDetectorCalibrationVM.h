#pragma once

#include "devices/services/messages/MessageProxy.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {
class Lexicon;
class VibDetectorModel;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Service {

// Checks a vibration probe against the reference acceleration, and orders it to calibrate itself.
class ProbeDetectorCalibrationVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Service/ProbeDetectorCalibration.qml")
  NOTIFIED_READONLY(double, Acceleration)  // g
  NOTIFIED_READONLY(QString, ConnectionStatus)
  // Whether the reading lies within the band, as a text and as a flag.
  NOTIFIED_READONLY(QString, ControlStatus)
  NOTIFIED_READONLY(bool, IsWithinBand)
  // Empty, "Calibrated", or why the probe is not.
  NOTIFIED_READONLY(QString, CalibrationStatus)
  COMMAND(ReadValueCommand, [this] { SendReadValue(); })
  COMMAND(CalibrateCommand, [this] { Calibrate(); })

 public:
  static constexpr double TargetAcceleration = 1, MinRatio = 0.95, MaxRatio = 1.05;

  ProbeDetectorCalibrationVM(IMessageProxy& proxy, Lexicon const& lexicon, VibDetectorModel& probe)
      : m_Proxy(proxy), m_Lexicon(lexicon), m_Probe(probe) {}

  void OnEnter() override;

 private:
  void SendReadValue();
  void Calibrate();
  MessagePtr MakeOrder(QString const& property);
  void OnCalibrationAnswered(Message const& answer);
  void ShowAcceleration(double acceleration);
  void ShowConnection();

  IMessageProxy& m_Proxy;
  Lexicon const& m_Lexicon;
  VibDetectorModel& m_Probe;
  std::int32_t m_LastOrder = 0;  // its sequence number
};

}  // namespace Kavrel::Orvo::Service
