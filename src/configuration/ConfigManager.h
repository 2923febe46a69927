#pragma once

#include <QThreadPool>
#include <any>
#include <atomic>
#include <functional>
#include <map>
#include <mutex>

#include "configuration/FileRepository.h"
#include "platform/xml/XmlTable.h"

namespace Kavrel::Orvo {

// Small pieces of stored state by storage id: the settings, device priorities, tolerance tables and the like. A
// typed value needs an XML table (or is a simple value, a list or a map); it is read from its file once and then
// comes from memory. The ids and files are those of all earlier installations, misspelt ones included.
// Files are written in the background, so that a slow disk does not hold up the caller. Reading one waits for that.
// From any thread, as long as each id has one writer.
class ConfigManager {
 public:
  explicit ConfigManager(QString const& folder) : m_Repository(folder) { m_Writer.setMaxThreadCount(1); }

  // Called, on any thread, when something could be stored the last time and now it cannot. To be set before other
  // threads use this object.
  std::function<void()> SaveFailed;

  // The stored text, read from the file each time; null when there is none.
  QString LoadConfig(QString const& storageId) const;
  void SaveConfig(QString const& storageId, QString const& text);
  void SaveConfig(QString const& storageId, char const* text) { SaveConfig(storageId, QString::fromUtf8(text)); }

  // A new T when nothing is stored or the file cannot be read. An unreadable file stays until the next save,
  // and a copy of it is kept.
  template <class T>
  T LoadConfig(QString const& storageId) {
    try {
      std::any value = Cached(storageId);
      if (!value.has_value()) {
        WaitForDisk();
        QByteArray const text = m_Repository.Load(storageId);
        value = KeepFirst(storageId, text.isEmpty() ? T() : FromXml<T>(text));
      }
      return std::any_cast<T>(value);
    } catch (std::exception const& exception) {
      LogFailure("loading", storageId, exception);
      if (dynamic_cast<XmlError const*>(&exception)) m_Repository.KeepUnreadable(storageId);
      return T();
    }
  }

  // A value that cannot be written as XML throws; a file that cannot be written is logged.
  template <class T>
  void SaveConfig(QString const& storageId, T const& value) {
    Keep(storageId, value);
    QByteArray text;
    try {
      text = ToXml(value);
    } catch (std::exception const& exception) {
      LogFailure("saving", storageId, exception);
      throw;
    }
    Store(storageId, text);
  }

  void DeleteConfig(QString const& storageId);
  void ClearCache();
  // Until everything that was saved has been written.
  void WaitForDisk() const { m_Writer.waitForDone(); }

 private:
  void Store(QString const& storageId, QByteArray const& text);
  std::any Cached(QString const& storageId) const;
  void Keep(QString const& storageId, std::any value);
  // A value saved by another thread in the meantime wins over one just read.
  std::any KeepFirst(QString const& storageId, std::any value);
  void Forget(QString const& storageId);
  static void LogFailure(char const* doing, QString const& storageId, std::exception const& exception);

  FileRepository m_Repository;
  std::atomic<bool> m_IsFailing = false;
  mutable std::mutex m_Mutex;
  std::map<QString, std::any> m_Cache;  // guarded by m_Mutex
  mutable QThreadPool m_Writer;         // one thread, so that files are written in order
};

}  // namespace Kavrel::Orvo
