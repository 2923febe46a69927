#pragma once

#include <QByteArray>
#include <QByteArrayView>
#include <QStringView>
#include <QtEndian>
#include <algorithm>
#include <stdexcept>

namespace Kavrel::Orvo {

// Reads received bytes, numbers with the least significant byte first. Bytes that end too early throw
// std::out_of_range; nothing is ever read outside them.
class ByteReader {
 public:
  explicit ByteReader(QByteArrayView bytes) : m_Bytes(bytes) {}

  template <class T>
  T Read() {
    return qFromLittleEndian<T>(Take(sizeof(T)).data());
  }

  QByteArrayView Take(qsizetype count) {
    if (count < 0 || count > Remaining()) throw std::out_of_range("The data ends too early");
    auto const taken = m_Bytes.sliced(m_Position, count);
    m_Position += count;
    return taken;
  }

  qsizetype Position() const { return m_Position; }
  qsizetype Remaining() const { return m_Bytes.size() - m_Position; }
  bool AtEnd() const { return Remaining() == 0; }

 private:
  QByteArrayView m_Bytes;
  qsizetype m_Position = 0;
};

// Other characters become "?".
inline QByteArray ToAscii(QStringView text) {
  QByteArray bytes(text.size(), '?');
  std::ranges::transform(text, bytes.begin(),
                         [](QChar c) { return c.unicode() < 128 ? static_cast<char>(c.unicode()) : '?'; });
  return bytes;
}

// Appends a number with the least significant byte first.
template <class T>
void Append(QByteArray& bytes, T value) {
  char buffer[sizeof(T)];
  qToLittleEndian(value, buffer);
  bytes.append(buffer, sizeof(T));
}

}  // namespace Kavrel::Orvo
