#pragma once

#include "devices/bus/ble/Btle.h"
#include "devices/bus/vexa/Round.h"
#include "devices/bus/vexa/VexaOperations.h"
#include "foundation/FaultCounter.h"

namespace Kavrel::Orvo {
enum class DetectorTypes : std::int32_t;
}

namespace Kavrel::Orvo::Vexa {

// The bus of the detectors that speak the serial protocol's frames over Bluetooth LE, and send their live values in
// records of their own. The device's first reply to a request for information shows what it can do.
class TarnBtle : public Btle {
 public:
  explicit TarnBtle(BusLink const& link) : TarnBtle(link, "tarnbtle", true) {}

 protected:
  // Without an initial message the bus does not wait for the device to identify itself.
  TarnBtle(BusLink const& link, char const* module, bool sendInitialMessage);

  void HandleMessage(MessagePtr const& message) override;
  void HandleTimeout(int timerId) override;
  void HandleWrite(std::shared_ptr<Write const> const& write) override;
  void Abort() override;

 private:
  // The descriptor for the properties of one operation.
  struct Descriptor : IPropertyDescriptor {
    explicit Descriptor(VexaOperation const& operation) : Operation(operation) {}
    MessagePtr GetMessage() override { return Request; }
    bool ErrorOnTimeout() const override { return Operation.ErrorOnTimeout; }

    VexaOperation const& Operation;
    MessagePtr Request;  // the next message to send
  };

  void EvaluateReadProps(MessageState& state) override;
  using Btle::EvaluateReadProps;
  void SetupPropertyDescriptor(IPropertyDescriptor& descriptor, Request const& request,
                               QString const& property) override;

  void OnSerialData(QByteArray const& data);
  void LogFault(QByteArray const& data);
  void OnAnswer(VexaOperation const& operation, PropertyCollection const& values);
  void SetupFromProperties(PropertyCollection const& properties);
  void RegisterAll(DetectorTypes type, double version, bool hasDiagnostics);
  void Register(VexaOperation const& operation, QStringList const& properties);
  using Btle::Register;

  // The operation that serves the property; null when a GATT characteristic or nothing serves it.
  VexaOperation const* Find(QString const& property) const;
  MessagePtr MakeWrite(VexaOperation const& operation, QString const& property, PropertyValue const& value) const;
  Addressee Unit() const { return {FirstResource(), Settings().AccessCode}; }

  Round m_Round;
  FaultCounter m_Damaged;
  bool m_IsResourceKnown;                                   // the device has identified itself, or need not do so
  std::vector<std::shared_ptr<Write const>> m_EarlyWrites;  // wait until it has
  bool m_IsSetUp = false;                                   // and its type is in the catalogue
  bool m_SupportsBinary = false;
};

}  // namespace Kavrel::Orvo::Vexa
