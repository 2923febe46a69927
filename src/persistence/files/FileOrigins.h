#pragma once

#include <QHash>
#include <QMutex>
#include <QString>

namespace Kavrel::Orvo {

// The measurements from which new reports and photos come, until the cloud has asked. For any thread.
class FileOrigins {
 public:
  // Call it before the file has this name, since the cloud may see it at once.
  void Note(QString const& path, QString const& measurementId) {
    QMutexLocker const lock(&m_Mutex);
    m_Measurements[path] = measurementId;
  }
  // Empty when it is unknown. Asks for each file once: another one may get its name later.
  QString Take(QString const& path) {
    QMutexLocker const lock(&m_Mutex);
    return m_Measurements.take(path);
  }

 private:
  QMutex m_Mutex;
  QHash<QString, QString> m_Measurements;
};

}  // namespace Kavrel::Orvo
