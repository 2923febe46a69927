#pragma once

#include <QStringList>
#include <QtGlobal>

namespace Kavrel::Orvo {

// Collects what Qt and QML warn about while it lives. One at a time.
class MessageCatcher {
 public:
  MessageCatcher() : m_Previous(qInstallMessageHandler(&Catch)) { s_Lines.clear(); }
  ~MessageCatcher() { qInstallMessageHandler(m_Previous); }
  MessageCatcher(MessageCatcher const&) = delete;
  MessageCatcher& operator=(MessageCatcher const&) = delete;

  QStringList const& Lines() const { return s_Lines; }

 private:
  static void Catch(QtMsgType type, QMessageLogContext const&, QString const& text) {
    if (type != QtDebugMsg && type != QtInfoMsg) s_Lines << text;
  }

  static inline QStringList s_Lines;
  QtMessageHandler m_Previous;
};

}  // namespace Kavrel::Orvo
