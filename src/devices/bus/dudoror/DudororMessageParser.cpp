#include "devices/bus/dudoror/DudororMessageParser.h"

#include "devices/bus/dudoror/Payloads.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo::Dudoror {
namespace {

constexpr std::int32_t SenderId = 1;

template <class Response>
MessagePtr MakeResponse(std::int16_t sequenceNumber, ResponsePayload payload) {
  auto response = std::make_shared<Response>(SenderId, sequenceNumber);
  response->Functions = std::move(payload.Functions);
  response->ErrorCode = payload.ErrorCode;
  response->Succeeded = payload.Status != PayloadStatus::Nack;
  response->IsComplete = payload.Status == PayloadStatus::Ok;
  return response;
}

MessagePtr MakeMessage(Channel channel, DudororMessage::Header const& header, QByteArray const& payload) {
  auto const number = header.SequenceNumber;
  if (channel == Channel::Report) {
    auto update = std::make_shared<DataUpdate>(SenderId, number);
    update->Updates = ReportPayload(payload);
    return update;
  }
  auto response = ResponsePayload::Fill(payload);
  if (channel == Channel::Configuration) return MakeResponse<ConfigurationResponse>(number, std::move(response));
  if (header.Operation == Operation::Read) return MakeResponse<ControlReadResponse>(number, std::move(response));
  if (header.Operation == Operation::Write) return MakeResponse<ControlWriteResponse>(number, std::move(response));
  return MakeResponse<ControlEventResponse>(number, std::move(response));
}

}  // namespace

std::vector<DataPackage> DudororMessageParser::EncodeMessage(Message const& message) const {
  auto const packages = [&](Channel channel, Operation operation, QByteArray const& payload) {
    return MakePackages(channel, operation, ToShortSequenceNumber(message.SequenceNumber), payload,
                        MaxDataPackageLength);
  };
  if (auto const* write = message.As<ControlWriteRequest>())
    return packages(Channel::Control, Operation::Write, ControlWriteRequestPayload(write->Functions));
  if (auto const* read = message.As<ControlReadRequest>())
    return packages(Channel::Control, Operation::Read, ReadRequestPayload(read->Functions));
  if (auto const* read = message.As<ConfigurationReadRequest>())
    return packages(Channel::Configuration, Operation::Read, ReadRequestPayload({read->FunctionIdentifier}));
  return {};
}

MessagePtr DudororMessageParser::TryDecodeMessage(QString const& dataIdentifier, QByteArray const& bytes) {
  auto const channel = std::ranges::find(Channels, dataIdentifier) - std::begin(Channels);
  if (channel == ChannelCount) {
    Log::Warn(MODULE, u"Channel is not a valid Dudoror channel");
    return nullptr;
  }
  auto const fragment = Fragment::TryCreateFragment(bytes);
  if (!fragment) {
    Discard("its data are not in the correct format");
    return nullptr;
  }
  auto& message = m_Messages[channel];
  if (fragment->FragmentNumber == 1) {
    message.emplace(*fragment);
  } else if (message) {
    message->AddFragment(*fragment);
  } else {
    Discard("its message has not begun");
  }
  if (!message || !message->FragmentsComplete()) return nullptr;

  auto const [header, payload] = std::exchange(message, std::nullopt)->HeaderAndPayload();
  try {
    if (static_cast<std::uint8_t>(payload.size()) != header.PayloadDataLength) throw std::length_error("Wrong length");
    return MakeMessage(static_cast<Channel>(channel), header, payload);
  } catch (std::exception const& exception) {
    Discard(exception.what());
    return nullptr;
  }
}

void DudororMessageParser::Discard(char const* reason) {
  if (m_Discarded.Add()) Log::Warn(MODULE, u"Discarded a fragment: {0}. So far: {1}", reason, m_Discarded.Count());
}

}  // namespace Kavrel::Orvo::Dudoror
