#include "devices/demo/DemoLink.h"

#include "devices/demo/SimulatedFunctionDevice.h"
#include "devices/demo/TestDetectors.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

// What every device can be asked for; a device without PSDs has no values for theirs.
std::optional<PropertyValue> CommonValue(ISimulatedDevice& unit, QString const& name) {
  static QStringList const psdX{Property::Psd0X, Property::Psd1X, Property::Psd2X};
  static QStringList const psdY{Property::Psd0Y, Property::Psd1Y, Property::Psd2Y};
  auto* const detector = dynamic_cast<ISimulatedDetector*>(&unit);
  auto const has = [=](qsizetype psd) { return detector && psd < detector->PsdCount(); };

  if (auto const psd = psdX.indexOf(name); psd >= 0) return has(psd) ? detector->PSDX(static_cast<int>(psd)) : NoValue;
  if (auto const psd = psdY.indexOf(name); psd >= 0) return has(psd) ? detector->PSDY(static_cast<int>(psd)) : NoValue;
  if (name == Property::IncXY) return detector ? detector->INXY() : NoValue;
  if (name == Property::Temperature) return unit.Temperature();
  if (name == Property::BatteryPercentage) return unit.BatteryPercentage();
  if (name == Property::WarningThreshold) return 0.3;
  return std::nullopt;
}

template <class Answer>
std::shared_ptr<Answer> ReplyTo(Request const& request) {
  auto reply = std::make_shared<Answer>(request.Id, request.SequenceNumber);
  reply->Target = request.Target;
  return reply;
}

}  // namespace

void DemoLink::OnMessage(MessagePtr const& message) {
  if (m_Unit.IsOutOfReach) return;
  auto const* const request = message->As<Request>();
  if (!request) {
    return Log::Debug("DemoInterface", u"DemoInterface.Link.Run(): Message type not implemented! Class: {0}",
                      typeid(*message).name());
  }
  auto answer = Answer(*request);
  if (request->As<Read>() && !AnswersAtOnce())
    m_Measuring[AddTimer(MeasuringTime)] = std::move(answer);
  else
    SendToBus(std::move(answer));
}

void DemoLink::OnTimeout(int timerId) { SendToBus(m_Measuring.extract(timerId).mapped()); }

std::shared_ptr<Message> DemoLink::Answer(Request const& request) try {
  auto const* const read = request.As<Read>();
  if (request.Target != m_Unit.Identity.SerialNumber) {
    return std::make_shared<Error>(
        request, ErrorCode::ResourceUnavailable,
        Format(read ? u"Link::ReadResponse {0}" : u"Link::WriteResponse {0}", request.Target));
  }
  return read ? ReadResponse(*read) : WriteResponse(*request.As<Write>());
} catch (std::exception const& exception) {
  // The sender must get an answer in any case.
  Log::Exception("DemoInterface", exception);
  return std::make_shared<Error>(request, ErrorCode::Unsupported, exception.what());
}

std::shared_ptr<Message> DemoLink::ReadResponse(Read const& read) {
  if (auto const* const device = dynamic_cast<SimulatedFunctionDevice const*>(&m_Unit)) {
    auto reply = ReplyTo<FunctionReadResponse>(read);
    reply->Data = device->GetData();
    reply->Control = device->GetControl();
    reply->Configuration = device->GetConfiguration();
    return reply;
  }
  auto reply = ReplyTo<ReadR>(read);
  for (auto const& name : read.Properties) {
    auto value = m_Unit.GetValue(name);
    if (!value) value = CommonValue(m_Unit, name);
    if (value) reply->Values.Set(name, *value);
  }
  return reply;
}

std::shared_ptr<Message> DemoLink::WriteResponse(Write const& write) {
  auto const* const control = write.As<ControlWriteRequest>();
  auto* const device = dynamic_cast<SimulatedFunctionDevice*>(&m_Unit);
  if (control && device) {
    auto reply = ReplyTo<ControlWriteResponse>(write);
    reply->Functions = device->WriteControl(control->Functions);
    reply->Succeeded = reply->IsComplete = true;
    return reply;
  }
  auto reply = ReplyTo<WriteR>(write);
  for (auto const& [name, value] : write.Values) {
    if (auto const taken = m_Unit.SetValue(name, value)) reply->Values.Set(name, *taken);
  }
  return reply;
}

bool DemoLink::AnswersAtOnce() const {
  return dynamic_cast<SimulatedFunctionDevice const*>(&m_Unit) || dynamic_cast<TestOrvoCuv const*>(&m_Unit);
}

}  // namespace Kavrel::Orvo
