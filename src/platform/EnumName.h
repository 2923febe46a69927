#pragma once

#include <QString>
#include <algorithm>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

namespace Kavrel::Orvo {

// The range in which an enumeration's values are looked for. Specialise it for one with values outside.
template <class E>
struct EnumRange {
  static constexpr int First = -1;
  static constexpr int Last = 254;
};

namespace Detail {

// The compiler writes the names of all values into this function's own name.
template <class E, E... Values>
constexpr std::string_view EnumSignature() {
  return __PRETTY_FUNCTION__;
}

template <class E, int... Offsets>
constexpr std::string_view EnumSignature(std::integer_sequence<int, Offsets...>) {
  return EnumSignature<E, static_cast<E>(EnumRange<E>::First + Offsets)...>();
}

}  // namespace Detail

// The values that have a name, in ascending order, each with its name.
template <class E>
requires std::is_enum_v<E> std::vector<std::pair<E, QString>>
const& EnumEntries() {
  static auto const entries = [] {
    using Offsets = std::make_integer_sequence<int, EnumRange<E>::Last - EnumRange<E>::First + 1>;
    std::string_view text = Detail::EnumSignature<E>(Offsets());
    text = text.substr(0, text.rfind('}'));
    text.remove_prefix(text.find("Values = {") + 10);
    std::vector<std::pair<E, QString>> result;
    for (int value = EnumRange<E>::First; !text.empty(); ++value) {
      std::string_view item = text.substr(0, text.find(", "));
      text.remove_prefix(std::min(text.size(), item.size() + 2));
      if (item.front() == '(') continue;  // "(State)7": no such value
      item.remove_prefix(item.rfind(':') + 1);
      result.emplace_back(static_cast<E>(value), QString::fromLatin1(item.data(), static_cast<qsizetype>(item.size())));
    }
    return result;
  }();
  return entries;
}

// "Idle" for State::Idle; the number as text for a value without a name.
template <class E>
requires std::is_enum_v<E> QString EnumName(E value) {
  auto const& entries = EnumEntries<E>();
  auto const found = std::ranges::find(entries, value, [](auto const& entry) { return entry.first; });
  return found != entries.end() ? found->second : QString::number(static_cast<qint64>(value));
}

// The value of a name, as it is written in the code; empty for any other text.
template <class E>
requires std::is_enum_v<E> std::optional<E> EnumFromName(QStringView name,
                                                         Qt::CaseSensitivity sensitivity = Qt::CaseSensitive) {
  auto const& entries = EnumEntries<E>();
  auto const found =
      std::ranges::find_if(entries, [=](auto const& entry) { return name.compare(entry.second, sensitivity) == 0; });
  return found != entries.end() ? std::optional(found->first) : std::nullopt;
}

// The value of a name, or of the number that the text spells, whether it has a name or not.
template <class E>
requires std::is_enum_v<E> std::optional<E> ToEnum(QStringView text,
                                                   Qt::CaseSensitivity sensitivity = Qt::CaseSensitive) {
  if (auto const named = EnumFromName<E>(text, sensitivity)) return named;
  bool isNumber = false;
  int const number = text.toInt(&isNumber);
  return isNumber ? std::optional(static_cast<E>(number)) : std::nullopt;
}

}  // namespace Kavrel::Orvo
