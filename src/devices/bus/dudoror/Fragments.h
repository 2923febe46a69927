#pragma once

#include <QByteArray>
#include <map>
#include <optional>
#include <vector>

#include "devices/bus/dudoror/Definitions.h"

namespace Kavrel::Orvo::Dudoror {

// To be written to the characteristic DataIdentifier.
struct DataPackage {
  QString DataIdentifier;
  QByteArray Data;
};

// Devices use 16-bit sequence numbers from 0 to 32766.
std::int16_t ToShortSequenceNumber(std::int32_t sequenceNumber);

// Cuts a message for sending. Throws std::length_error when it is too long for the protocol.
std::vector<DataPackage> MakePackages(Channel channel, Operation operation, std::int16_t sequenceNumber,
                                      QByteArray const& payload, int packageLength);

// One received characteristic value.
struct Fragment {
  int NumberOfFragments;
  int FragmentNumber;  // the first is 1 and begins with the message's header
  QByteArray Data;

  // Empty when the bytes are not a fragment.
  static std::optional<Fragment> TryCreateFragment(QByteArray const& bytes);
};

// A message that arrives in fragments, in any order after the first.
class DudororMessage {
 public:
  struct Header {
    Dudoror::Operation Operation;
    std::uint8_t PayloadDataLength;  // its lower eight bits
    std::int16_t SequenceNumber;
  };

  explicit DudororMessage(Fragment const& first) : m_TotalNumberOfFragments(first.NumberOfFragments) {
    AddFragment(first);
  }

  void AddFragment(Fragment const& fragment) { m_Fragments.emplace(fragment.FragmentNumber, fragment.Data); }
  bool FragmentsComplete() const { return std::ssize(m_Fragments) == m_TotalNumberOfFragments; }
  // Of a complete message.
  std::pair<Header, QByteArray> HeaderAndPayload() const;

 private:
  int m_TotalNumberOfFragments;
  std::map<int, QByteArray> m_Fragments;
};

}  // namespace Kavrel::Orvo::Dudoror
