#pragma once

#include <optional>

#include "gui/files/FileServices.h"
#include "gui/files/list/FileItemVM.h"
#include "gui/files/list/FileSorting.h"
#include "gui/framework/ObjectListModel.h"
#include "persistence/files/FileMetaFilter.h"
#include "persistence/files/LocationWatcher.h"

namespace Kavrel::Orvo {

// What a tap on a row does: run the command for its extension, or pick it.
enum class SelectionMode { Command, Single, Multiple };

// The rows that pass the filter. The file list owns them.
class ShownFileItems : public ObjectListModelBase {
 public:
  int Count() const override { return static_cast<int>(m_Rows.size()); }
  FileItemVM* At(int index) const override { return index >= 0 && index < Count() ? m_Rows[index] : nullptr; }
  std::vector<FileItemVM*> const& Rows() const { return m_Rows; }
  void Reset(std::vector<FileItemVM*> rows);

 private:
  std::vector<FileItemVM*> m_Rows;
};

// The files of one source, sorted and filtered. Folders and tags are read on a worker. Rows are either ticked, for the
// actions on several files, or picked, for a caller that needs the user's choice.
class FileListVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* FileItems READ GetFileItems CONSTANT)
  Q_PROPERTY(bool IsPicking READ IsPicking CONSTANT)
  NOTIFIED_READONLY(bool, IsLoading)
  NOTIFIED_READONLY(bool, HasFilter)
  // A SortType, and the icon of the direction.
  NOTIFIED_READONLY(int, CurrentSortType)
  NOTIFIED_READONLY(QString, SortIcon)
  NOTIFIED_READONLY(bool, UsbAvailable)
  NOTIFIED_READONLY(bool, CirraneAvailable)
  NOTIFIED_READONLY(bool, IsCirraneOffline)
  Q_PROPERTY(Source SelectedSource READ SelectedSource WRITE SetSelectedSource NOTIFY SelectedSourceChanged)
  // The checkbox mode.
  Q_PROPERTY(bool IsSelecting READ IsSelecting WRITE SetIsSelecting NOTIFY IsSelectingChanged)
  NOTIFIED_READONLY(int, SelectedFilesCount)
  NOTIFIED_READONLY(bool, IsSelectAllChecked)
  // The parameter is a SortType.
  COMMAND(SortCommand, [this](QVariant const& type) { SortFileList(SortType(type.toInt())); })
  COMMAND(ToggleAllCheckboxesCommand, [this] { ToggleSelectAll(IsSelecting() && !IsSelectAllChecked()); })
  COMMAND(
      DeleteFilesCommand, [this] { DeleteFiles(); }, [this] { return SelectedFilesCount() > 0; })
  COMMAND(
      ShareFilesCommand, [this] { ShareFiles(); }, [this] { return SelectedFilesCount() > 0; })
  COMMAND(
      ImportFilesCommand, [this] { ImportFiles(); }, [this] { return SelectedFilesCount() > 0; })

 public:
  static constexpr char const* MODULE = "FileListVM";

  enum class Source { Local, USB, Cirrane };
  Q_ENUM(Source)

  static std::vector<FileSource> DefaultFileSources();
  static std::vector<FileSource> USBFileSources();
  static std::vector<FileSource> ImageFileSources(Location location = Location::Media);

  // Lists nothing until SetFileSources is called.
  explicit FileListVM(FileServices& services, SelectionMode mode = SelectionMode::Command);

  // In between, the stick is watched.
  void OnEnter() override;
  void OnExit() override;

  // For the rows of later listings.
  void AddFileCommand(std::unique_ptr<FileCommand> command) { m_FileCommands.push_back(std::move(command)); }
  void RegisterCommandForType(QString const& extension, FileCommand::RowAction action);

  void SetFileSources(std::vector<FileSource> sources);
  Source SelectedSource() const { return m_Source; }
  void SetSelectedSource(Source source);
  // FileItemsUpdated is raised when the new rows are there.
  void RefreshContent();
  // Adds a row for a file outside the sources; null when it is of no known type.
  FileItemVM* AddFile(QString const& path);
  void SortFileList(SortType type);

  std::vector<FileItemVM*> const& AllFileItems() const { return m_AllFileItems; }
  // Those of the tags that a listed file has, in the same order.
  QStringList TagsPresentInFiles(QStringList tags) const;

  Q_INVOKABLE void Tap(Kavrel::Orvo::FileItemVM* row);
  Q_INVOKABLE void LoadThumbnail(Kavrel::Orvo::FileItemVM* row);
  void ShowImage(FileItemVM const& row);

  bool IsSelecting() const { return m_IsSelecting; }
  void SetIsSelecting(bool isSelecting);
  bool IsPicking() const { return m_Mode != SelectionMode::Command; }
  void ToggleSelection(FileItemVM& row);
  // The picked rows, in the order of picking.
  std::vector<FileItemVM*> const& SelectedItems() const { return m_SelectedItems; }

  ShownFileItems FileItems;
  FileMetaFilter MetaFilter;
  Event<> FileItemsUpdated;
  Event<> SelectedItemsChanged;

 Q_SIGNALS:
  void SelectedSourceChanged();
  void IsSelectingChanged();

 private:
  ObjectListModelBase* GetFileItems() { return &FileItems; }
  Routine List();
  FileItemVM* AddRow(FileEntry file);
  void RemoveAllFileItems();
  void Sort();
  void ApplyFilter();
  void FollowStick();
  void Show(Source source);

  void ToggleSelectAll(bool isChecked);
  void CountCheckedRows();
  QStringList CheckedPaths() const;
  void DeleteFiles();
  void ShareFiles();
  void ImportFiles();

  FileServices& m_Services;
  SelectionMode const m_Mode;
  Source m_Source = Source::Local;
  bool m_IsSelecting = false;
  std::vector<FileSource> m_FileSources;
  std::vector<FileItemVM*> m_AllFileItems;  // children of this object, sorted
  std::vector<FileItemVM*> m_SelectedItems;
  std::vector<std::unique_ptr<FileCommand>> m_FileCommands;
  QHash<QString, FileCommand::RowAction> m_DefaultCommands;
  std::optional<LocationWatcher> m_UsbWatcher;
  Subscription m_FilterChanged;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo
