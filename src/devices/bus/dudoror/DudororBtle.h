#pragma once

#include <deque>

#include "devices/bus/dudoror/DudororMessageParser.h"
#include "devices/bus/dudoror/UpdateCache.h"
#include "devices/bus/vexa/TarnBtle.h"
#include "platform/StateMachine.h"

namespace Kavrel::Orvo::Dudoror {

// The bus of a device that speaks the function protocol. Reads are answered at once with what the device has reported.
// The first read starts the set-up: the bus reads the device's functions, their configuration and settings, and
// switches on reports of the properties that this read asks for.
class DudororBtle : public Vexa::TarnBtle {
 public:
  explicit DudororBtle(BusLink const& link);

 private:
  enum class DudororState {
    Idle,
    ConfiguringNode,
    ConfiguringFunctions,
    ReadingControlSettings,
    WritingControlSettings
  };
  enum class DudororEvent { Connected, NodeConfigured, FunctionsConfigured, ControlSettingsRead };
  enum class FunctionStatus { None, Configured, Initialized };
  // A device may refuse something once. What it refuses once more than this is left out.
  static constexpr int MaxRefusals = 2;

  // A request to the device.
  struct Operation {
    std::shared_ptr<Orvo::Request const> Request;
    std::vector<DataPackage> Packages;
  };

  void HandleRead(std::shared_ptr<Read const> const& read) override;
  void HandleWrite(std::shared_ptr<Write const> const& write) override;
  void HandleLECharacteristicValue(LECharacteristicValue const& value) override;
  void HandleTimeout(int timerId) override;
  void Abort() override;

  void OnResponse(ConfigurationResponse const& response);
  void OnResponse(ControlReadResponse const& response);
  void OnResponse(ControlWriteResponse const& response);

  void Enqueue(std::shared_ptr<Request const> request);
  void SendCurrentOperation();
  void OnOperationTimeout();
  void ClearCurrentOperation();
  // The device has refused the current request. Returns whether it is repeated, after its time-out.
  bool IsAskedAgain(bool isLogged = true);
  // The current request if the response belongs to it. Otherwise null, with a line in the log.
  template <class T>
  T const* CurrentRequest(Message const& response) const;

  void AskIfSilent(double maxSilence);
  void ConfigureNode();
  void ConfigureFunctions();
  void ReadControlSettings();
  void WriteControlSettings();
  void WriteEachByItself(ControlWriteRequest const& write);
  bool IsSwitchingOnReports() const;

  void SetStatus(DeviceFunction function, FunctionStatus status);
  bool HaveAll(FunctionStatus status) const;
  std::int32_t GetSequenceNumber();

  DudororMessageParser m_MessageParser;
  UpdateCache<FunctionPropertyUpdate> m_ConfigurationCache;
  UpdateCache<FunctionPropertyUpdate> m_ControlCache;
  UpdateCache<FunctionDataUpdate> m_DataCache;

  std::vector<std::pair<DeviceFunction, FunctionStatus>> m_Functions;  // as the node lists them, then the node
  FunctionPropertyRequestCollection m_Reports;                         // what the first read asked for
  StateMachine<DudororState, DudororEvent> m_FSM;

  std::deque<Operation> m_Operations;  // the first one is under way
  std::optional<int> m_OperationTimer;
  int m_Refusals = 0;  // of the first operation
  std::int32_t m_SequenceNumber = 0;
  double m_LastHeard = 0;  // when the device last sent something, in seconds of the shared clock
  bool m_IsHeard = false;  // since the last read
  // Whether it is still there, while another request is under way.
  double m_LastAsked = 0;
  std::optional<std::int32_t> m_Question;
  bool m_HasData = false;  // it has reported its values
};

}  // namespace Kavrel::Orvo::Dudoror
