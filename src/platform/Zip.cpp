#include "platform/Zip.h"

#include <zip.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <algorithm>

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {
namespace {

// Of 1 to 9. The user waits while a measurement is packed, and 9, the library's own choice, takes five times as long
// for a tenth less.
constexpr int CompressionLevel = 3;

QStringView WithoutLeadingSlashes(QStringView name) {
  while (name.startsWith('/')) name = name.mid(1);
  return name;
}

QString TextOf(zip_error_t* error) {
  QString text = QString::fromUtf8(zip_error_strerror(error));
  zip_error_fini(error);
  return text;
}

QString TextOf(int code) {
  zip_error_t error;
  zip_error_init_with_code(&error, code);
  return TextOf(&error);
}

}  // namespace

ZipReader::ZipReader(QString const& path) : m_Path(path) {
  int error = 0;
  m_Archive.reset(zip_open(QFile::encodeName(path).constData(), ZIP_RDONLY, &error), zip_discard);
  if (!m_Archive) throw FileError(m_Path, TextOf(error));
  ReadEntries();
}

ZipReader::ZipReader(QByteArray const& content) : m_Path(QStringLiteral("archive in memory")), m_Content(content) {
  zip_error_t error;
  zip_error_init(&error);
  auto* const source =
      zip_source_buffer_create(m_Content.constData(), static_cast<zip_uint64_t>(m_Content.size()), 0, &error);
  if (source) m_Archive.reset(zip_open_from_source(source, ZIP_RDONLY, &error), zip_discard);
  if (!m_Archive) {
    zip_source_free(source);
    throw FileError(m_Path, TextOf(&error));
  }
  ReadEntries();
}

void ZipReader::ReadEntries() {
  zip_int64_t const count = zip_get_num_entries(m_Archive.get(), 0);
  for (zip_int64_t i = 0; i < count; ++i) {
    auto const index = static_cast<zip_uint64_t>(i);
    zip_stat_t stat;
    if (zip_stat_index(m_Archive.get(), index, 0, &stat) < 0 || !(stat.valid & ZIP_STAT_NAME)) {
      throw FileError(m_Path, QString::fromUtf8(zip_strerror(m_Archive.get())));
    }
    zip_uint32_t length = 0;
    char const* const comment = zip_file_get_comment(m_Archive.get(), index, &length, 0);
    m_Entries.push_back({QString::fromUtf8(stat.name), static_cast<qint64>(stat.comp_size),
                         static_cast<qint64>(stat.size), QString::fromUtf8(comment, comment ? length : 0), stat.mtime,
                         stat.crc});
  }
}

ZipEntry const* ZipReader::Find(QStringView name) const {
  auto const found = std::ranges::find_if(m_Entries, [wanted = WithoutLeadingSlashes(name)](ZipEntry const& entry) {
    return WithoutLeadingSlashes(entry.Name) == wanted;
  });
  return found == m_Entries.end() ? nullptr : &*found;
}

ZipEntry const& ZipReader::Require(QStringView name) const {
  if (auto const* entry = Find(name)) return *entry;
  throw FileError(m_Path, Format(u"{0} is missing", name));
}

template <class Take>
void ZipReader::Stream(ZipEntry const& entry, Take const& take) const {
  auto const index = static_cast<zip_uint64_t>(&entry - m_Entries.data());
  std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> const file(zip_fopen_index(m_Archive.get(), index, 0), zip_fclose);
  if (!file) throw FileError(m_Path, entry.Name + ": " + zip_strerror(m_Archive.get()));
  // The sum at the entry's end is compared by the read that finds nothing more.
  QByteArray block(64 * 1024, Qt::Uninitialized);
  zip_int64_t count = 0;
  qint64 left = entry.Size;
  while ((count = zip_fread(file.get(), block.data(), static_cast<zip_uint64_t>(block.size()))) > 0) {
    if (count > left) throw FileError(m_Path, entry.Name + " is larger than the archive says");
    left -= count;
    take(block.constData(), count);
  }
  if (count < 0) throw FileError(m_Path, entry.Name + ": " + zip_file_strerror(file.get()));
}

QByteArray ZipReader::Read(QStringView name, qint64 limit) const {
  QByteArray content;
  Stream(Require(name), [&](char const* data, qint64 count) {
    if (content.size() + count > limit) throw FileError(m_Path, Format(u"{0} is larger than allowed", name));
    content.append(data, count);
  });
  return content;
}

void ZipReader::ExtractAll(QString const& folder) const {
  std::vector<QString> paths;
  for (auto const& entry : m_Entries) paths.push_back(PathBelow(folder, entry.Name));
  for (std::size_t i = 0; i < paths.size(); ++i) {
    if (m_Entries[i].IsFolder())
      QDir().mkpath(paths[i]);
    else
      ExtractTo(m_Entries[i], paths[i]);
  }
}

void ZipReader::ExtractTo(ZipEntry const& entry, QString const& targetPath,
                          std::function<void(qint64 bytes)> const& written) const {
  QDir().mkpath(QFileInfo(targetPath).absolutePath());
  // Not synced: the archive still has the content, and a manual has thousands of entries.
  QFile part(PartPathOf(targetPath));
  part.remove();  // a link of that name must not be followed
  try {
    if (!part.open(QIODevice::WriteOnly)) throw FileError(targetPath, part.errorString());
    Stream(entry, [&](char const* data, qint64 count) {
      if (part.write(data, count) != count) throw FileError(targetPath, part.errorString());
      if (written) written(count);
    });
    part.close();
    if (part.error() != QFileDevice::NoError) throw FileError(targetPath, part.errorString());
    ReplaceFile(targetPath, part.fileName());
  } catch (...) {
    part.remove();
    throw;
  }
}

void ZipWriter::Add(QString const& name, QByteArray const& content, QString const& comment) {
  Add({name, content, {}, comment});
}

void ZipWriter::AddFile(QString const& name, QString const& sourcePath, QString const& comment) {
  Add({name, {}, sourcePath, comment});
}

void ZipWriter::Add(Item item) {
  if (std::ranges::any_of(m_Items, [&](Item const& other) { return other.Name == item.Name; })) {
    throw FileError(item.Name, QStringLiteral("is in the archive already"));
  }
  m_Items.push_back(std::move(item));
}

void ZipWriter::Write(QString const& path) const {
  if (m_Items.empty()) throw FileError(path, QStringLiteral("an archive needs an entry"));
  WriteFileSafely(path, [&](QString const& partPath) {
    int error = 0;
    std::unique_ptr<zip_t, void (*)(zip_t*)> archive(
        zip_open(QFile::encodeName(partPath).constData(), ZIP_CREATE | ZIP_TRUNCATE, &error), zip_discard);
    if (!archive) throw FileError(path, TextOf(error));
    for (auto const& item : m_Items) {
      auto* const source = item.SourcePath.isEmpty()
                               ? zip_source_buffer(archive.get(), item.Content.constData(),
                                                   static_cast<zip_uint64_t>(item.Content.size()), 0)
                               : zip_source_file(archive.get(), QFile::encodeName(item.SourcePath).constData(), 0, -1);
      zip_int64_t const index =
          source ? zip_file_add(archive.get(), item.Name.toUtf8().constData(), source, ZIP_FL_ENC_UTF_8) : -1;
      if (index < 0) {
        zip_source_free(source);
        throw FileError(item.Name, QString::fromUtf8(zip_strerror(archive.get())));
      }
      // Pictures are compressed already.
      bool const isPicture = QStringList{"jpg", "jpeg", "png"}.contains(QFileInfo(item.Name).suffix().toLower());
      zip_set_file_compression(archive.get(), static_cast<zip_uint64_t>(index),
                               isPicture ? ZIP_CM_STORE : ZIP_CM_DEFLATE, isPicture ? 0 : CompressionLevel);
      if (QByteArray const comment = item.Comment.toUtf8(); !comment.isEmpty()) {
        zip_file_set_comment(archive.get(), static_cast<zip_uint64_t>(index), comment.constData(),
                             static_cast<zip_uint16_t>(comment.size()), ZIP_FL_ENC_UTF_8);
      }
    }
    if (zip_close(archive.get()) < 0) throw FileError(path, QString::fromUtf8(zip_strerror(archive.get())));
    static_cast<void>(archive.release());
  });
}

}  // namespace Kavrel::Orvo
