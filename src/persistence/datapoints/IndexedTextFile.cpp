#include "persistence/datapoints/IndexedTextFile.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <algorithm>
#include <array>
#include <stdexcept>

#include "platform/Files.h"

namespace Kavrel::Orvo {
namespace {

void Open(QFile& file, QIODevice::OpenMode mode) {
  if (!file.open(mode)) throw FileError(file.fileName(), file.errorString());
}

// A damaged file can be one endless line. Such a line counts as an empty one.
QByteArray ReadLine(QFile& file) {
  constexpr qsizetype MaxLength = 1 << 24;
  // QFile::readLine(MaxLength) would take that much memory for each line, which is slow.
  std::array<char, 1 << 16> part;
  QByteArray line;
  bool isWhole = false;
  for (qint64 count = 0; !isWhole && (count = file.readLine(part.data(), part.size())) > 0;) {
    isWhole = part[count - 1] == '\n';
    if (line.size() <= MaxLength) line.append(part.data(), count - isWhole);
  }
  // After a read error the end of the file is never reached.
  if (file.error() != QFileDevice::NoError) throw FileError(file.fileName(), file.errorString());
  if (line.size() > MaxLength) return {};
  // Without a line feed, writing the line was cut short. Half a number would be another one.
  if (!isWhole) line.truncate(line.lastIndexOf(',') + 1);
  return line;
}

}  // namespace

IndexedTextFile::IndexedTextFile(QString path) : m_Path(std::move(path)) {
  if (!QFile::exists(m_Path)) {
    QDir().mkpath(QFileInfo(m_Path).path());
    QFile file(m_Path);
    Open(file, QIODevice::WriteOnly);
  }
  BuildIndex();
}

void IndexedTextFile::BuildIndex() {
  m_Index.clear();
  QFile file(m_Path);
  Open(file, QIODevice::ReadOnly);
  QByteArray block(1 << 16, Qt::Uninitialized);
  bool isLineStart = true;
  qint64 place = 0;
  for (qint64 count = 0; (count = file.read(block.data(), block.size())) > 0; place += count) {
    char const* const begin = block.constData();
    char const* const end = begin + count;
    for (char const* at = begin; at != end;) {
      if (isLineStart) m_Index.push_back(place + (at - begin));
      char const* const feed = std::find(at, end, '\n');
      isLineStart = feed != end;
      at = isLineStart ? feed + 1 : end;
    }
  }
  if (file.error() != QFileDevice::NoError) throw FileError(m_Path, file.errorString());
  m_IsTorn = !isLineStart;
}

QByteArray IndexedTextFile::Item(qsizetype line) const {
  QFile file(m_Path);
  Open(file, QIODevice::ReadOnly);
  file.seek(m_Index.at(static_cast<std::size_t>(line)));
  return ReadLine(file);
}

void IndexedTextFile::ReadAllLines(std::function<void(QByteArray const& line)> const& take) const {
  ReadLinesFrom(0, [&](QByteArray const& line) { return take(line), true; });
}

void IndexedTextFile::ReadLinesFrom(qsizetype first, std::function<bool(QByteArray const& line)> const& take) const {
  QFile file(m_Path);
  Open(file, QIODevice::ReadOnly);
  if (first > 0) file.seek(m_Index.at(static_cast<std::size_t>(first)));
  while (!file.atEnd() && take(ReadLine(file))) {
  }
}

void IndexedTextFile::Append(QByteArray const& line) {
  if (m_IsTorn) ReplaceEnd(Count() - 1, Item(Count() - 1) + '\n');
  QFile file(m_Path);
  Open(file, QIODevice::Append | QIODevice::Unbuffered);
  qint64 const size = file.size();
  // One call writes the whole line, so that no half line is left when the process ends.
  QByteArray const text = line + '\n';
  if (file.write(text) != text.size()) {
    FileError const error(m_Path, file.errorString());
    file.resize(size);
    throw error;
  }
  m_Index.push_back(size);
}

void IndexedTextFile::RemoveLast() {
  if (m_Index.empty()) throw std::out_of_range("there is no last line");
  Truncate(m_Index.back());
  m_Index.pop_back();
}

void IndexedTextFile::Truncate(qint64 size) {
  QFile file(m_Path);
  if (!file.resize(size)) throw FileError(m_Path, file.errorString());
  m_IsTorn = false;
}

void IndexedTextFile::Rewrite(std::function<std::optional<QByteArray>(QByteArray const& line)> const& change) {
  WriteFileSafely(m_Path, [&](QString const& partPath) {
    QFile part(partPath);
    Open(part, QIODevice::WriteOnly);
    ReadAllLines([&](QByteArray const& line) {
      auto const changed = change(line);
      if (changed && part.write(*changed + '\n') < 0) throw FileError(m_Path, part.errorString());
    });
    if (!part.flush()) throw FileError(m_Path, part.errorString());
  });
  BuildIndex();
}

void IndexedTextFile::ReplaceEnd(qsizetype first, QByteArray const& lines) {
  if (first == Count() && lines.isEmpty()) return;
  QFile file(m_Path);
  Open(file, QIODevice::ReadWrite | QIODevice::Unbuffered);
  qint64 const place = first < Count() ? m_Index.at(static_cast<std::size_t>(first)) : file.size();
  file.seek(place);
  QByteArray const before = file.readAll();
  auto const write = [&](QByteArray const& text) {
    return file.seek(place) && file.write(text) == text.size() && file.resize(place + text.size());
  };
  if (!write(lines)) {
    FileError const error(m_Path, file.errorString());
    write(before);
    throw error;
  }
  BuildIndex();
}

void IndexedTextFile::ResetFile() {
  Truncate(0);
  m_Index.clear();
}

void IndexedTextFile::EraseFile() {
  QFile file(m_Path);
  if (!file.remove()) throw FileError(m_Path, file.errorString());
  m_Index.clear();
}

}  // namespace Kavrel::Orvo
