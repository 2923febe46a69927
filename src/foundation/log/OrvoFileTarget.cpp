#include "foundation/log/OrvoFileTarget.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <algorithm>
#include <cstdio>

namespace Kavrel::Orvo {

OrvoFileTarget::OrvoFileTarget(QString const& folder) : m_Folder(folder) {
  QDir().mkpath(folder);
  QFileInfo const live(folder + "/logFile.txt");
  if (live.exists()) m_Day = live.lastModified().date().toString(Qt::ISODate);
}

void OrvoFileTarget::Write(LogLine const& line) {
  QString const day = line.Time.left(10);
  if (day != m_Day) Archive(day);

  QString const level = '[' + line.LevelName() + ']';
  QByteArray text =
      (line.Time + ' ' + level.leftJustified(7) + ' ' + line.Module + " - " + line.Text).toUtf8() + "\r\n";
  // The line before may have been written in part.
  if (m_LostLines > 0)
    text.prepend("\r\nThe disk was full. Lines missing: " + QByteArray::number(m_LostLines) + "\r\n");
  std::FILE* const file = std::fopen(QFile::encodeName(m_Folder + "/logFile.txt").constData(), "ab");
  if (!file) return;
  std::fseek(file, 0, SEEK_END);
  if (std::ftell(file) < MaxFileBytes) std::fwrite(text.constData(), 1, static_cast<std::size_t>(text.size()), file);
  bool const hasFailed = std::ferror(file) != 0;
  m_LostLines = std::fclose(file) == 0 && !hasFailed ? 0 : m_LostLines + 1;
}

QStringList OrvoFileTarget::Files() const {
  QStringList files;
  for (auto const& name : QDir(m_Folder).entryList({"logFile*.txt"}, QDir::Files)) files << m_Folder + '/' + name;
  std::ranges::sort(files, std::greater());
  return files;
}

void OrvoFileTarget::Archive(QString const& day) {
  // Fails when that day was archived before (the clock went back); the live file then continues.
  if (!m_Day.isEmpty()) QFile::rename(m_Folder + "/logFile.txt", m_Folder + "/logFile." + m_Day + ".txt");
  m_Day = day;
  QStringList const files = Files();
  for (auto const& file : files.mid(MaxArchiveFiles + (files.value(0).endsWith("/logFile.txt") ? 1 : 0))) {
    QFile::remove(file);
  }
}

}  // namespace Kavrel::Orvo
