#pragma once

#include <QByteArray>
#include <QString>
#include <functional>
#include <optional>
#include <vector>

namespace Kavrel::Orvo {

// A text file that grows line by line. Only the offsets of its lines are held in memory. No handle stays open between
// calls. File errors are thrown as FileError and leave the lines as they were. Every line ends with a line feed. A last
// line without one was cut short: it is read up to its last comma.
class IndexedTextFile {
 public:
  // Makes a missing file, with its folder.
  explicit IndexedTextFile(QString path);

  qsizetype Count() const { return static_cast<qsizetype>(m_Index.size()); }
  // Without the line feed.
  QByteArray Item(qsizetype line) const;
  // All lines in one pass.
  void ReadAllLines(std::function<void(QByteArray const& line)> const& take) const;
  // The lines from that one on, as long as `take` returns true.
  void ReadLinesFrom(qsizetype first, std::function<bool(QByteArray const& line)> const& take) const;

  void Append(QByteArray const& line);
  // Throws std::out_of_range if there is no line.
  void RemoveLast();
  // Replaces each line, or drops it when the function returns no value.
  void Rewrite(std::function<std::optional<QByteArray>(QByteArray const& line)> const& change);
  // Replaces the lines from that one on, without waiting for the disk. A power failure may cost the new lines, but none
  // before them.
  void ReplaceEnd(qsizetype first, QByteArray const& lines);
  void ResetFile();
  // The object must not be used afterwards.
  void EraseFile();

 private:
  void BuildIndex();
  void Truncate(qint64 size);

  QString m_Path;
  std::vector<qint64> m_Index;  // byte offsets
  bool m_IsTorn = false;        // the last line lacks its line feed: writing it was cut short
};

}  // namespace Kavrel::Orvo
