// What the user does with the rows of a file list.
#include "foundation/ThreadHelper.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "gui/files/list/FileListVM.h"
#include "gui/files/pictures/ImagePopup.h"
#include "platform/Files.h"
#include "platform/PictureReader.h"

namespace Kavrel::Orvo {

// Picking comes before ticking, and only a tap outside both modes runs the default command.
void FileListVM::Tap(FileItemVM* row) {
  if (!row || row->File.IsCirrane) return;
  if (IsPicking()) {
    // Otherwise the report would have a gap.
    bool const isRefused = row->Thumbnail.HasFailed() && PictureReader(row->File.FullPath).read().isNull();
    // A failed thumbnail alone does not refuse a picture; reading the file again must fail too. A
    // row that is already selected gets through, so that it can still be deselected.
    if (isRefused && !row->IsSelected()) return m_Services.ShowAlert("File_PrettyName_Image", "ImagePopup_Invalid");
    return ToggleSelection(*row);
  }
  if (IsSelecting()) {
    row->SetIsCheckboxChecked(!row->IsCheckboxChecked());
    return CountCheckedRows();
  }
  try {
    // The lower case lets ".PDF" and ".pdf" find the same command. An extension without a command
    // yields an empty function, which is skipped.
    if (auto const command = m_DefaultCommands.value(row->Extension().toLower())) command(*row);
  } catch (std::exception const& error) {
    Log::Exception(MODULE, error);  // the view could not catch it
  }
}

void FileListVM::ShowImage(FileItemVM const& row) { ShowImageInPopup(m_Services, row.File.FullPath); }

void FileListVM::LoadThumbnail(FileItemVM* row) {
  if (!row || row->File.IsCirrane || row->File.Meta.Type != FileType::Image) return;
  row->Thumbnail.LoadPatiently(m_Services.Background, row->File.FullPath, {192, 128});
}

void FileListVM::ToggleSelection(FileItemVM& row) {
  if (m_Mode == SelectionMode::Single) {
    // The list is emptied before the rows change. If the tapped row was the picked one, it is
    // deselected here and selected again below, so in this mode a second tap keeps it picked.
    for (FileItemVM* const picked : std::exchange(m_SelectedItems, {})) picked->SetIsSelected(false);
  }
  row.SetIsSelected(!row.IsSelected());
  if (row.IsSelected())
    m_SelectedItems.push_back(&row);
  else
    std::erase(m_SelectedItems, &row);
  SelectedItemsChanged();
}

// A request to start on cloud files counts as false. Without a change the ticks stay; a change in
// either direction clears them in all rows.
void FileListVM::SetIsSelecting(bool isSelecting) {
  // Cloud files have no path to delete, share or import.
  if (!SetField(m_IsSelecting, isSelecting && m_Source != Source::Cirrane, "IsSelecting")) return;
  for (FileItemVM* const row : m_AllFileItems) row->SetIsCheckboxChecked(false);
  CountCheckedRows();
}

void FileListVM::ToggleSelectAll(bool isChecked) {
  for (FileItemVM* const row : FileItems.Rows()) row->SetIsCheckboxChecked(isChecked);
  CountCheckedRows();
}

// Must run after each change of ticks, because sharing and importing test the stored count. The
// count covers m_AllFileItems, but the box for all looks only at FileItems. The test for an empty
// list is needed because all_of is true for one.
void FileListVM::CountCheckedRows() {
  SetSelectedFilesCount(static_cast<int>(std::ranges::count_if(m_AllFileItems, &FileItemVM::IsCheckboxChecked)));
  SetIsSelectAllChecked(FileItems.Count() > 0 && std::ranges::all_of(FileItems.Rows(), &FileItemVM::IsCheckboxChecked));
  RefreshCommands();
}

QStringList FileListVM::CheckedPaths() const {
  QStringList paths;
  for (FileItemVM const* const row : m_AllFileItems) {
    if (row->IsCheckboxChecked()) paths << row->File.FullPath;
  }
  return paths;
}

void FileListVM::DeleteFiles() {
  QStringList const paths = CheckedPaths();
  if (paths.isEmpty()) return Log::Error(MODULE, u"Trying to delete 0 files!");
  Lexicon const& texts = m_Services.Lexicon;
  // The paths are not empty, so at least one row is ticked and the search finds it.
  FileItemVM const& first = **std::ranges::find_if(m_AllFileItems, &FileItemVM::IsCheckboxChecked);
  bool const isOne = paths.size() == 1;
  QString message =
      isOne ? Format(texts["FileManager_DeleteFile_Body"], first.Description()) + ":\n" + first.DisplayName() + '?'
            : Format(texts["FileManager_DeleteFiles_Body"], SelectedFilesCount());
  if (m_Source == Source::Local && m_Services.Cloud.IsPaired())
    message += '\n' + texts["FileManager_DeleteFile_CloudCopy"];
  ConfirmDialogBuilder question(m_Services.Popups, Yes::Deletes);
  question.Title(texts[isOne ? "FileManager_DeleteFile_Header" : "FileManager_DeleteFiles_Header"]).Message(message);
  // Delete the files that the question was about, even if the list has changed meanwhile. A stick takes its time.
  auto const remove = [paths, &storage = m_Services.Storage] {
    bool isLeft = false;
    // A file that cannot be deleted does not stop the others. It counts as left only if it still
    // exists: one that had already vanished is logged but causes no alert.
    for (QString const& path : paths) {
      try {
        Log::Debug(MODULE, u"Deleting file: {0}", path);
        storage.DeleteFile(path);
      } catch (FileError const& error) {
        Log::Exception(MODULE, error);
        isLeft = isLeft || QFile::exists(path);
      }
    }
    return isLeft;
  };
  // The list may be gone when the user answers or when the deleting ends, so it is held by a
  // QPointer and tested both times. The work itself uses only the copied paths and the storage,
  // and the alert about files that are left appears even without the list.
  question.OnOk([remove, &services = m_Services, self = QPointer(this)](Dialog&) {
    if (self) self->SetIsLoading(true);
    services.Background.RunAsync(remove, [&services, self](bool isLeft) {
      if (self) self->RefreshContent();
      if (isLeft) services.ShowAlert("FileManager_NotDeleted_Header", "FileManager_NotDeleted_Body");
    });
  });
  question.Show();
}

void FileListVM::ShareFiles() {
  if (SelectedFilesCount() == 0) return Log::Error(MODULE, u"Trying to share 0 files!");
  m_Services.Sharing.Share(CheckedPaths());
}

void FileListVM::ImportFiles() {
  if (SelectedFilesCount() == 0) return Log::Error(MODULE, u"Trying to import 0 files!");
  // Away from the local files, the selection ends only if everything was copied; after a failure
  // the ticks stay. If the list shows local files by now, it is loaded again instead.
  m_Services.Sharing.Import(CheckedPaths(), [self = QPointer(this)](bool areAllCopied) {
    if (!self) return;
    // The user may already be looking at the files of this display unit, where others are ticked.
    if (self->m_Source == Source::Local)
      self->RefreshContent();
    else if (areAllCopied)
      self->SetIsSelecting(false);
  });
}

}  // namespace Kavrel::Orvo
