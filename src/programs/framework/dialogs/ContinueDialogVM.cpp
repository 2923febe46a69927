#include "programs/framework/dialogs/ContinueDialogVM.h"

#include <QDir>

#include "foundation/Log.h"
#include "platform/EnumName.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {

QString ContinueDialogVM::HeaderText() const { return EnumName(m_Program); }
QString ContinueDialogVM::BodyText() const {
  switch (m_Type) {
    case SessionType::Loaded:
      return "ContinueUnlockDialog_OpenChosenDescription";
    case SessionType::LockedLoaded:
      return "ContinueDialog_OpenChosenDescription";
    case SessionType::Template:
      return "ContinueUnlockDialog_TemplateDescription";
    case SessionType::New:
      break;
  }
  return "ContinueDialog_StartNewDescription";
}
QString ContinueDialogVM::ContinueButtonText() const {
  return m_Type == SessionType::New ? "ContinueDialog_Buttons_ContinueMeasurement"
                                    : "ContinueDialog_Buttons_ReturnToMeasurement";
}
QString ContinueDialogVM::LoadNewButtonText() const {
  switch (m_Type) {
    case SessionType::Loaded:
      return "ContinueUnlockDialog_Buttons_CreateCopy";
    case SessionType::LockedLoaded:
      return "ContinueDialog_Buttons_OpenChosenMeasurement";
    case SessionType::Template:
      return "ContinueUnlockDialog_Buttons_UseTemplate";
    case SessionType::New:
      break;
  }
  return "ContinueDialog_Buttons_StartNewMeasurement";
}
QString ContinueDialogVM::LoadNewButtonIcon() const {
  return m_Type == SessionType::New ? "Icon.Measure.New" : "Icon.Measure.Copy";
}

void ContinueDialogVM::ContinueSession() {
  Log::Debug(MODULE, u"Continue session");
  m_Control.ContinueSession(m_PreviousSession, m_Program);
  RequestClose();
}

void ContinueDialogVM::StartNewSession() {
  if (m_Type != SessionType::New) {
    m_Control.ContinueLoadingSession(m_Type == SessionType::Loaded);
    return RequestClose();
  }
  Log::Debug(MODULE, u"Start new session");
  // Finished measurements are in another folder, and are never deleted here.
  if (QFileInfo(m_PreviousSession).dir() == QDir(m_Storage.GetPath(Location::Temp))) {
    try {
      m_Storage.DeleteFile(m_PreviousSession);
    } catch (FileError const& error) {
      Log::Exception(MODULE, error);  // the new measurement replaces it anyway
    }
  }
  m_Control.NewSession(m_Program);
  RequestClose();
}

}  // namespace Kavrel::Orvo
