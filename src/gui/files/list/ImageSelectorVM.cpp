#include "gui/files/list/ImageSelectorVM.h"

#include "foundation/Log.h"
#include "gui/dialogs/popups/PopupStack.h"
#include "persistence/session/SessionManager.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {

ImageSelectorVM::ImageSelectorVM(FileServices& services, ImageSelectorSettings settings)
    : m_HeaderCaption(settings.HeaderCaption),
      m_SelectCaption(settings.SelectCaption),
      m_UsbEnabled(std::ranges::count(settings.FileSources, Location::USB, &FileSource::Location) > 0),
      List(services, settings.SelectionMode),
      m_Services(services),
      m_Settings(std::move(settings)),
      m_Listed(List.FileItemsUpdated.Subscribe([this] { SelectRows(); })),
      m_Picked(List.SelectedItemsChanged.Subscribe([this] {
        SetCanSelect(!List.SelectedItems().empty());
        RefreshCommands();
      })) {
  List.AddFileCommand(std::make_unique<FileCommand>(
      "preview", services.Lexicon["Settings_Logo_Preview_Command"], "Icon.Preview",
      [](FileItemVM const& row) { return row.File.Meta.Type == FileType::Image; },
      [this](FileItemVM& row) { List.ShowImage(row); }));
  List.SetFileSources(m_Settings.FileSources);
}

// Cameras give one name to different pictures, so only the content tells whether a listed picture is the attached one.
FileItemVM* ImageSelectorVM::FindRow(QString const& name) {
  Session const* const session = m_Services.Sessions.CurrentSession();
  auto const attachment = session ? session->GetAttachmentFileRef(name) : std::nullopt;
  QString const path = attachment ? attachment->PhysicalPath : name;
  for (FileItemVM* const row : List.AllFileItems()) {
    if (row->File.FullPath == path || HoldTheSame(row->File.FullPath, path)) return row;
  }
  return List.AddFile(path);
}

void ImageSelectorVM::SelectRows() {
  for (QString const& name : m_Settings.Offered) FindRow(name);
  for (QString const& name : m_Settings.Selected) {
    FileItemVM* const row = FindRow(name);
    if (!row)
      Log::Error(MODULE, u"Could not find file: {0}", name);
    else if (!row->IsSelected())
      List.ToggleSelection(*row);
  }
  RefreshCommands();
}

QStringList ImageSelectorVM::PickedPaths() const {
  QStringList paths;
  for (FileItemVM const* const row : List.SelectedItems()) paths << row->File.FullPath;
  return paths;
}

QString ImageSelectorVM::EmptyText() const {
  char const* const key = UsbEnabled()                        ? "ImageSelector_Empty_USB"
                          : m_Services.Host.Cameras().empty() ? "ImageSelector_Empty_NoCamera"
                                                              : "ImageSelector_Empty";
  return m_Services.Lexicon[key];
}

void ImageSelectorVM::ListAgain() {
  if (!List.IsLoading()) m_Settings.Selected = PickedPaths();
  List.RefreshContent();
  RefreshCommands();
}

void ImageSelectorVM::Confirm() {
  RequestClose();
  if (m_Settings.Select) m_Settings.Select(PickedPaths());
}

void ShowImageSelector(FileServices& services, ImageSelectorSettings settings) {
  services.Popups.Show(std::make_unique<ImageSelectorVM>(services, std::move(settings)));
}

}  // namespace Kavrel::Orvo
