#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// Writes down when it is entered and left.
class LoggingVM : public VM {
 public:
  LoggingVM(QString name, QStringList& log) : m_Name(std::move(name)), m_Log(log) {}
  void OnEnter() override { m_Log << m_Name + " enters"; }
  void OnExit() override { m_Log << m_Name + " leaves"; }

 private:
  QString m_Name;
  QStringList& m_Log;
};

}  // namespace Kavrel::Orvo
