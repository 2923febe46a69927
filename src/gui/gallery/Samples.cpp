#include "gui/gallery/Samples.h"

#include "gui/dialogs/popups/DialogBuilder.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

Samples* Samples::create(QQmlEngine* engine, QJSEngine*) { return Provided<Samples>(engine); }

void Samples::Ask() {
  ConfirmDialogBuilder(m_Dialogs.Popups)
      .Title("Remove the last machine?")
      .Message("Its values and those of its coupling are removed too.")
      .Show();
}

void Samples::Alert() {
  AlertDialogBuilder(m_Dialogs.Popups)
      .Title("This unit is not approved for explosive atmospheres")
      .Message(
          "The display unit and the detectors that are connected belong to different zones. Read the safety manual "
          "before you take them into a classified area.")
      .Suppress(false)
      .Show();
}

void Samples::Choose() {
  DialogBuilder(m_Dialogs.Popups)
      .Title("The file is there already")
      .Message("Gearbox 3, north hall")
      .AddButton("Replace", {}, "Icon.File.Replace")
      .AddButton("Keep both", {}, "Icon.Copy")
      .AddButton("Skip", {}, "Icon.File.Skip")
      .Show();
}

void Samples::Clear() { m_Dialogs.Popups.CloseAll(); }

}  // namespace Kavrel::Orvo
