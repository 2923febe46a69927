#pragma once

#include "gui/files/list/FileListVM.h"

namespace Kavrel::Orvo {

struct ImageSelectorSettings {
  Orvo::SelectionMode SelectionMode = Orvo::SelectionMode::Single;
  QString HeaderCaption{};
  QString SelectCaption{};
  // Receives the full paths in the order of picking. Not called when the user cancels.
  std::function<void(QStringList paths)> Select{};
  // Picked in advance: files by their full path, or attachments of the open measurement by their local path. They are
  // listed too, unless a listed picture is the same.
  QStringList Selected{};
  // Listed in the same way, but not picked.
  QStringList Offered{};
  std::vector<FileSource> FileSources = FileListVM::ImageFileSources();
};

// The popup in which the user picks one or several pictures.
class ImageSelectorVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Files/ImageSelector.qml")
  Q_PROPERTY(Kavrel::Orvo::FileListVM* List READ GetList CONSTANT)
  NOTIFIED_READONLY(QString, HeaderCaption)
  NOTIFIED_READONLY(QString, SelectCaption)
  NOTIFIED_READONLY(bool, CanSelect)
  NOTIFIED_READONLY(bool, UsbEnabled)
  // How this display unit gets pictures, while it has none.
  Q_PROPERTY(QString EmptyText READ EmptyText CONSTANT)
  // Where several pictures can be picked, none of those listed is a valid choice too.
  COMMAND(
      Select, [this] { Confirm(); }, [this] { return !List.IsLoading() && (CanSelect() || CanPickNone()); })
  // Lists again, for a stick that was plugged in meanwhile.
  COMMAND(CheckUSB, [this] { ListAgain(); })

 public:
  static constexpr char const* MODULE = "ImageSelectorVM";

  ImageSelectorVM(FileServices& services, ImageSelectorSettings settings);

  FileListVM List;

 private:
  FileListVM* GetList() { return &List; }
  QString EmptyText() const;
  bool CanPickNone() const {
    return m_Settings.SelectionMode == SelectionMode::Multiple && !List.AllFileItems().empty();
  }
  QStringList PickedPaths() const;
  FileItemVM* FindRow(QString const& name);
  void SelectRows();
  void ListAgain();
  void Confirm();

  FileServices& m_Services;
  ImageSelectorSettings m_Settings;
  Subscription m_Listed;
  Subscription m_Picked;
};

void ShowImageSelector(FileServices& services, ImageSelectorSettings settings);

}  // namespace Kavrel::Orvo
