#pragma once

#include "devices/bus/dudoror/Fragments.h"
#include "devices/bus/tests/UnitManners.h"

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
    auto const answer = Answer(request, payload);
    if (answer.isEmpty()) return {};
    return MakePackages(channel, header.Operation, header.SequenceNumber, answer, 20);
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
  };
  UnitManners Manners;
  std::set<std::pair<int, int>> Reports;  // function and property of those that are switched on

 private:
  static constexpr char const* Refusal = "00 fc ff ff ff";
  static constexpr char DislikedFunction = 3;  // the battery

  // Reports for each written value that it was accepted.
  QByteArray Accept(QByteArray const& payload) {
    constexpr int ValueSizes[] = {0, 1, 1, 2, 2, 4, 4, 4};  // by type
    QByteArray answer(1, 1);
    for (qsizetype at = 0; at < payload.size();) {
      char const function = payload[at];
      qsizetype const end = at + 2 + payload[at + 1];
      QByteArray block;
      for (at += 2; at < end; at += 3 + ValueSizes[static_cast<int>(payload[at + 2])]) {
        if (payload[at + 1] == 0) Reports.emplace(function, payload[at]);
        block += payload.mid(at, 1) + char{1} + payload[at + 1] + char{1} + char{1};
      }
      answer += QByteArray(1, function) + static_cast<char>(block.size() + 2) + block;
    }
    return answer;
  }

  // Empty when it gives none.
  QByteArray Answer(QByteArray const& request, QByteArray const& payload) {
    using enum Manner;
    bool const isConfiguration = request.startsWith("config"), isWrite = request.startsWith('W');
    bool const isReport = isWrite && payload.mid(3, 3) == QByteArray::fromHex("00 01 01");
    if (isWrite && !isReport && Manners.Has(IgnoresChanges)) return {};
    Manner const refusesOnce = isConfiguration ? RefusesConfigurationOnce
                               : isWrite       ? RefusesReportsOnce
                                               : RefusesSettingsOnce;
    if (Manners.Has(refusesOnce) && Requests.count(request) == 1) return QByteArray::fromHex(Refusal);
    bool const isDisliked = payload.startsWith(DislikedFunction);
    if (Manners.Has(RefusesAFunction) && isDisliked) return QByteArray::fromHex(Refusal);
    if (Manners.Has(RefusesAReport) && isReport && (isDisliked || payload.size() > 6))
      return QByteArray::fromHex(Refusal);
    if (auto const answer = Answers.find(request); answer != Answers.end()) return QByteArray::fromHex(answer->second);
    return isWrite ? Accept(payload) : QByteArray();
  }

  std::optional<DudororMessage> m_Message;
};

}  // namespace Kavrel::Orvo::Dudoror
