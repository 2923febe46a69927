#pragma once

#include <QSet>

#include "gui/files/list/FileListVM.h"
#include "gui/files/list/FilterItemVM.h"
#include "persistence/session/ISessionControl.h"

namespace Kavrel::Orvo {

// The popup in which the user finds, opens, shares and deletes stored files.
class FileManagerVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Files/FileManager.qml")
  Q_PROPERTY(Kavrel::Orvo::FileListVM* List READ GetList CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* AvailableProgramFilters READ GetProgramFilters CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* AvailableCategoryFilters READ GetCategoryFilters CONSTANT)
  Q_PROPERTY(bool CanScanCode READ CanScanCode CONSTANT)
  NOTIFIED_READONLY(bool, InEditFilterView)
  // At most one of the two.
  NOTIFIED_READONLY(bool, IsSortingOptionsVisible)
  NOTIFIED_READONLY(bool, IsSourceVisible)
  COMMAND(ToggleSortCommand, [this] { ShowOptions(!IsSortingOptionsVisible(), false); })
  COMMAND(ToggleSourceCommand, [this] { ShowOptions(false, !IsSourceVisible()); })
  COMMAND(ToggleFileSelect, [this] { ToggleFileSelectVisibility(); })
  COMMAND(QuickFilterTemplates, [this] { List.MetaFilter.Set(FileMetaFilter::Kind, {FileTag::Template}); })
  COMMAND(ClearFilters, [this] { List.MetaFilter.Clear(); })
  COMMAND(EditFilters, [this] { SetFileListFilterMode(); })
  COMMAND(CloseEditFilters, [this] { SetInEditFilterView(false); })
  // The parameter is the tag.
  COMMAND(SetProgramFilterCommand, [this](QVariant const& tag) { ToggleProgramFilter(tag.toString()); })
  COMMAND(SetCategoryFilterCommand, [this](QVariant const& tag) { ToggleCategoryFilter(tag.toString()); })
  COMMAND(ScanCode, [this] { Scan(); })

 public:
  static constexpr char const* MODULE = "FileManager";
  // Passes the text of a printed code to the callback; an empty text when the user cancels. Null without a camera.
  using Scanner = std::function<void(std::function<void(QString const& code)>)>;

  FileManagerVM(FileServices& services, ISessionControl& control, Scanner scanner = {});

  void OnEnter() override;
  void OnExit() override;

  void SetFileListFilterMode();
  // Lists the jobs of the machine whose label has this code, in place of one scanned before.
  void SetScannedCode(QString const& code);

  FileListVM List;
  ObjectListModel<FilterItemVM> AvailableProgramFilters;
  ObjectListModel<FilterItemVM> AvailableCategoryFilters;

 private:
  FileListVM* GetList() { return &List; }
  ObjectListModelBase* GetProgramFilters() { return &AvailableProgramFilters; }
  ObjectListModelBase* GetCategoryFilters() { return &AvailableCategoryFilters; }
  bool CanScanCode() const { return m_Scanner != nullptr; }

  void ShowOptions(bool ofSorting, bool ofSource);
  void ToggleFileSelectVisibility();
  void ToggleProgramFilter(QString const& tag);
  void ToggleCategoryFilter(QString const& tag);
  void Scan();
  void SetupAvailableFilters();
  void UpdateAvailableFilters();
  void Download(FileEntry const& file);
  void MarkDownloadingRows();

  FileServices& m_Services;
  Scanner const m_Scanner;
  QString m_ScannedTag;
  QSet<QUuid> m_Downloading;
};

}  // namespace Kavrel::Orvo
