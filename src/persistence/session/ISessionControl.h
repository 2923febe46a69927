#pragma once

#include <QString>

#include "foundation/types/Enumerations.h"

namespace Kavrel::Orvo {

// What the continue dialog and the file manager ask of the main menu.
class ISessionControl {
 public:
  virtual ~ISessionControl() = default;

  // Opens a stored measurement; with `unlock`, to change it.
  virtual void LoadSession(QString const& fullPath, bool unlock) = 0;
  // Continues with it after the user has preferred it to an unfinished one.
  virtual void ContinueLoadingSession(bool unlock) = 0;
  // Continues with an interrupted measurement.
  virtual void ContinueSession(QString const& fullPath, ProgramType program) = 0;
  virtual void NewSession(ProgramType program) = 0;
};

}  // namespace Kavrel::Orvo
