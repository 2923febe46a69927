#include "gui/files/list/FileManagerVM.h"

#include <QPointer>
#include <QTemporaryDir>

#include "foundation/ThreadHelper.h"
#include "persistence/files/CopyFinder.h"
#include "persistence/files/FileNames.h"
#include "platform/Files.h"

namespace Kavrel::Orvo {

FileManagerVM::FileManagerVM(FileServices& services, ISessionControl& control, Scanner scanner)
    : List(services), m_Services(services), m_Scanner(std::move(scanner)) {
  List.RegisterCommandForType(".zip", [&control](FileItemVM& row) { control.LoadSession(row.File.FullPath, false); });
  List.AddFileCommand(std::make_unique<FileCommand>(
      "edit", services.Lexicon["FileManager_Header_Edit"], "Icon.Measure.Copy", &FileItemVM::IsMeasurement,
      [&control](FileItemVM& row) { control.LoadSession(row.File.FullPath, true); }));
  List.AddFileCommand(std::make_unique<FileCommand>(
      "download", services.Lexicon["FileManager_Download"], "Icon.Download",
      [](FileItemVM const& row) { return row.File.IsCirrane; }, [this](FileItemVM& row) { Download(row.File); }));
}

void FileManagerVM::OnEnter() {
  WhileShown(List.FileItemsUpdated, [this] { SetupAvailableFilters(); });
  WhileShown(List.FileItemsUpdated, [this] { MarkDownloadingRows(); });
  WhileShown(List.MetaFilter, "HasFilter", [this] { UpdateAvailableFilters(); });
  WhileShown(List, "SelectedSource", [this] { SetIsSourceVisible(false); });
  WhileShown(List, "UsbAvailable", [this] { SetIsSourceVisible(false); });
  List.OnEnter();
  List.SetFileSources(FileListVM::DefaultFileSources());
}

void FileManagerVM::OnExit() {
  ViewModelBase::OnExit();
  List.OnExit();
}

void FileManagerVM::ShowOptions(bool ofSorting, bool ofSource) {
  SetIsSortingOptionsVisible(ofSorting);
  SetIsSourceVisible(ofSource);
}

void FileManagerVM::ToggleFileSelectVisibility() {
  ShowOptions(false, false);
  List.SetIsSelecting(!List.IsSelecting());
}

void FileManagerVM::SetFileListFilterMode() {
  ShowOptions(false, false);
  SetInEditFilterView(true);
}

void FileManagerVM::ToggleProgramFilter(QString const& tag) {
  List.MetaFilter.Set(FileMetaFilter::Program, List.MetaFilter.IsFilterSet(tag) ? QStringList() : QStringList(tag));
}

void FileManagerVM::ToggleCategoryFilter(QString const& tag) {
  QStringList kinds, label;
  for (auto const& item : AvailableCategoryFilters) {
    if (item->IsSelected() != (item->Tag() == tag)) (item->Tag() == m_ScannedTag ? label : kinds) << item->Tag();
  }
  List.MetaFilter.Set(FileMetaFilter::Kind, kinds);
  List.MetaFilter.Set(FileMetaFilter::Label, label);
}

void FileManagerVM::Scan() {
  if (!m_Scanner) return;
  m_Scanner([self = QPointer(this)](QString const& code) {
    if (self && !code.isEmpty()) self->SetScannedCode(code);
  });
}

void FileManagerVM::SetScannedCode(QString const& code) {
  m_ScannedTag = FileTag::QR + code;
  List.MetaFilter.Set(FileMetaFilter::Kind, {});  // reports and pictures have no labels
  List.MetaFilter.Set(FileMetaFilter::Label, {m_ScannedTag});
  SetupAvailableFilters();
}

void FileManagerVM::SetupAvailableFilters() {
  auto const fill = [this](ObjectListModel<FilterItemVM>& items, QStringList const& tags) {
    items.Clear();
    for (QString const& tag : tags) items.Add(std::make_unique<FilterItemVM>(tag, m_Services.Lexicon));
  };
  QStringList categories = List.TagsPresentInFiles(QStringList(FileTag::Favorite) + FileTag::AllCategoryTags());
  if (!m_ScannedTag.isEmpty()) categories << m_ScannedTag;
  fill(AvailableCategoryFilters, categories);
  fill(AvailableProgramFilters, List.TagsPresentInFiles(FileTag::AllProgramTags()));
  UpdateAvailableFilters();
}

void FileManagerVM::UpdateAvailableFilters() {
  for (auto const* const items : {&AvailableCategoryFilters, &AvailableProgramFilters}) {
    for (auto const& item : *items) item->SetIsSelected(List.MetaFilter.IsFilterSet(item->Tag()));
  }
}

void FileManagerVM::MarkDownloadingRows() {
  for (FileItemVM* const row : List.AllFileItems()) {
    row->SetIsDownloading(row->File.IsCirrane && m_Downloading.contains(row->File.CirraneFileId));
  }
}

// The file gets its name only when it is whole. It never replaces a local one, and is dropped when it is there already.
void FileManagerVM::Download(FileEntry const& file) {
  QUuid const id = file.CirraneFileId;
  if (m_Downloading.contains(id)) return;
  m_Downloading << id;
  MarkDownloadingRows();

  QString const name = QString(file.Name).replace('\\', '/').section('/', -1);
  QString const folder = m_Services.Storage.GetPath(Storage::GetDefaultLocationForFile(name));
  auto const work = std::make_shared<QTemporaryDir>(folder + "/.download-XXXXXX");
  QString const part = work->filePath("file");
  auto const store = [work, part, name, folder, &host = m_Services.Host] {
    if (!CopyFinder(folder).Find(part, name).isEmpty()) return true;
    QString const target = TakeUniqueFilePath(folder, name, "_");
    bool const isStored = QFile::rename(part, target);
    QFile::remove(PartPathOf(target));
    if (isStored) host.AddFile(target);
    return isStored;
  };
  auto const ended = [id, &services = m_Services, self = QPointer(this)](bool isStored) {
    if (self) {
      self->m_Downloading.remove(id);
      self->MarkDownloadingRows();
      if (isStored) self->List.RefreshContent();
    }
    if (!isStored) services.ShowAlert("FileManager_Download", "FileManager_Download_Failed");
  };
  if (!work->isValid() || name.isEmpty() || name.startsWith('.')) return ended(false);
  m_Services.Cloud.GetFileAsync(id, part, [store, ended, &background = m_Services.Background](bool isDownloaded) {
    isDownloaded ? background.RunAsync(store, ended) : ended(false);
  });
}

}  // namespace Kavrel::Orvo
