#pragma once

#include "devices/bus/dudoror/Fragments.h"

namespace Kavrel::Orvo::Dudoror {

// The device's end of the function protocol, in bytes. It has an inclinometer and a battery; an angle and the state of
// charge can be reported.
class ScriptedDudororUnit {
 public:
  // Writes to a characteristic. Returns the notifications that the device answers with.
  std::vector<DataPackage> Write(DataPackage const& package) {
    auto const fragment = *Fragment::TryCreateFragment(package.Data);
    if (fragment.FragmentNumber == 1)
      m_Message.emplace(fragment);
    else if (m_Message)
      m_Message->AddFragment(fragment);
    if (!m_Message || !m_Message->FragmentsComplete()) return {};
    auto const [header, payload] = std::exchange(m_Message, std::nullopt)->HeaderAndPayload();
    bool const isConfiguration = package.DataIdentifier == Channels[static_cast<int>(Channel::Configuration)];
    auto const channel = isConfiguration ? Channel::Configuration : Channel::Control;
    auto const request = (isConfiguration ? "config " : "") + QByteArray(1, static_cast<char>(header.Operation)) + ' ' +
                         payload.toHex(' ');
    Requests << request;
    auto const answer = Answers.find(request);
    if (answer == Answers.end()) return {};
    return MakePackages(channel, header.Operation, header.SequenceNumber, QByteArray::fromHex(answer->second), 20);
  }

  std::vector<DataPackage> Report(QByteArray const& payload) const {
    return MakePackages(Channel::Report, Operation::Event, 0, QByteArray::fromHex(payload), 20);
  }

  QByteArrayList Requests;
  std::map<QByteArray, QByteArray> Answers = {
      // The node lists the functions 2 and 3.
      {"config R 00 00", "01 00 09 02 01 00 08 02 02 03"},
      {"config R 02 00", "01 02 04 02 00"},
      {"config R 03 00", "01 03 04 05 00"},
      // Property 2 of the inclinometer and 5 of the battery can be reported, and are not.
      {"R 02 00", "01 02 07 02 01 00 01 00"},
      {"R 03 00", "01 03 07 05 01 00 01 00"},
      {"R 00 00", "01 00 02"},
      {"W 02 04 02 00 01 01 03 04 05 00 01 01", "01 02 07 02 01 00 01 01 03 07 05 01 00 01 01"},
  };

 private:
  std::optional<DudororMessage> m_Message;
};

}  // namespace Kavrel::Orvo::Dudoror
