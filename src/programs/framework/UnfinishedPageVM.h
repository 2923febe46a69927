#pragma once

#include "programs/framework/ProgramBase.h"

namespace Kavrel::Orvo {

// The stand-in for a page that is still to be built: says so, and leads back to measuring, or home from a finished
// measurement.
class UnfinishedPageVM : public ViewModelBase {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/Programs/UnfinishedPage.qml")
  QML_ELEMENT
  QML_UNCREATABLE("View models come from C++")
  Q_PROPERTY(QString Text MEMBER Text CONSTANT)
  COMMAND(BackCommand, [this] { m_Program.UnlockIsAvailable() ? m_Program.HomeCommand()->Execute() : m_Measure(); })

 public:
  // With the key of its text.
  UnfinishedPageVM(ProgramBase& program, QString text, std::function<void()> measure)
      : Text(std::move(text)), m_Program(program), m_Measure(std::move(measure)) {}

  QString const Text;

 private:
  ProgramBase& m_Program;
  std::function<void()> const m_Measure;
};

}  // namespace Kavrel::Orvo
