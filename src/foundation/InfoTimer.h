#pragma once

#include <QElapsedTimer>

#include "foundation/Log.h"

namespace Kavrel::Orvo {

// Logs how long the enclosing block took.
class InfoTimer {
 public:
  explicit InfoTimer(QString const& label) : m_Label(label) { m_Timer.start(); }
  ~InfoTimer() {
    Log::Info(Log::EngineModule, u"{0} took {1} s", m_Label, static_cast<double>(m_Timer.elapsed()) / 1000);
  }
  InfoTimer(InfoTimer const&) = delete;
  InfoTimer& operator=(InfoTimer const&) = delete;

 private:
  QString const m_Label;
  QElapsedTimer m_Timer;
};

}  // namespace Kavrel::Orvo
