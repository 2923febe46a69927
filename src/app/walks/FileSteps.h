#pragma once

#include "app/tests/AppWindow.h"
#include "gui/files/list/FileManagerVM.h"

namespace Kavrel::Orvo {

// What a user does in the file manager. A file is named by the beginning of its name, and its row must be in view.
class FileSteps {
 public:
  explicit FileSteps(AppWindow& app) : m_App(app) {}

  // The content of the newest popup of that type; null without one.
  template <class T>
  T* Popup() const {
    T* found = nullptr;
    for (PopupWindow const* const window : m_App.Application.Dialogs.Popups.List()) {
      if (auto* const content = dynamic_cast<T*>(window->Content())) found = content;
    }
    return found;
  }

  // From the main menu.
  void Open() const {
    m_App.Run(PopupStack::FadeTime + 0.1);  // the menu is idle again when its last popup has faded
    m_App.TapText("Measurements");
    Settle();
  }

  // The names of the rows, from the top.
  QStringList Names() const {
    Settle();
    QStringList names;
    for (FileItemVM const* const row : List().FileItems.Rows()) names << row->File.Name;
    return names;
  }

  // Opens the file, or ticks it.
  void Tap(QString const& name) const { m_App.Tap(RowPath(name)); }
  // Opens a measurement to change it.
  void Edit(QString const& name) const { m_App.Tap(RowPath(name) + "/edit"); }
  void Download(QString const& name) const { m_App.Tap(RowPath(name) + "/download"); }
  // A button of the bar, such as "select", "share" or "delete".
  void Press(QString const& button) const {
    Settle();
    m_App.Tap("files/" + button);
  }

 private:
  FileListVM& List() const {
    m_App.Until([this] { return Popup<FileManagerVM>() != nullptr; }, "the file manager");
    return Popup<FileManagerVM>()->List;
  }

  void Settle() const {
    while (List().IsLoading()) m_App.Run(0.02);
    m_App.Window->grabWindow();  // lays rows and buttons out, so that taps find them
  }

  QString RowPath(QString const& name) const {
    Settle();
    for (FileItemVM const* const row : List().FileItems.Rows()) {
      if (row->File.Name.startsWith(name)) return "files/" + row->GuiPath();
    }
    throw std::runtime_error("No file " + name.toStdString());
  }

  AppWindow& m_App;
};

}  // namespace Kavrel::Orvo
