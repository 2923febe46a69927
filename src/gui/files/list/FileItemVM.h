#pragma once

#include <QUuid>

#include "gui/files/pictures/PictureVM.h"
#include "persistence/files/FileMeta.h"

namespace Kavrel::Orvo {

class Lexicon;

// A listed file: local, on the USB stick or in the cloud.
struct FileEntry {
  QString FullPath;  // of a cloud file: its name
  QString Name;
  QDateTime Date;
  FileMeta Meta;
  bool IsCirrane = false;
  QUuid CirraneFileId{};
  bool IsExistingLocally = true;
};

// One row of a file list.
class FileItemVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString DisplayName READ DisplayName CONSTANT)
  Q_PROPERTY(QString DateAsString READ DateAsString CONSTANT)
  Q_PROPERTY(QString Description READ Description CONSTANT)
  Q_PROPERTY(QString Icon READ Icon CONSTANT)
  Q_PROPERTY(bool IsTemplate READ IsTemplate CONSTANT)
  Q_PROPERTY(QString GuiPath READ GuiPath CONSTANT)
  // The FileCommand objects that apply to this row.
  Q_PROPERTY(QVariantList FileCommands MEMBER FileCommands CONSTANT)
  // Ticked for deleting, sharing or importing.
  NOTIFIED(bool, IsCheckboxChecked)
  // Picked in an image selector.
  NOTIFIED(bool, IsSelected)
  NOTIFIED(bool, IsDownloading)
  Q_PROPERTY(Kavrel::Orvo::PictureVM* Thumbnail READ GetThumbnail CONSTANT)

 public:
  FileItemVM(FileEntry file, Lexicon const& texts) : File(std::move(file)), m_Texts(texts) {}

  FileEntry const File;
  // A finished measurement on this display unit, which can be unlocked.
  bool IsMeasurement = false;
  QVariantList FileCommands;
  PictureVM Thumbnail;

  QString Extension() const;  // with its dot
  // Without the extension, on one line.
  QString DisplayName() const;
  QString DateAsString() const { return File.Date.toString("yyyy-MM-dd"); }
  // Of a measurement: it has no readable tags.
  bool IsDamaged() const;
  QString PrettyType() const;
  // The second line of the row: the program or the type, and what else is to be known.
  QString Description() const;
  QString Icon() const;
  bool IsTemplate() const { return File.Meta.IsTemplate(); }
  QString GuiPath() const { return QString::number(qHash(File.Name)); }

 private:
  PictureVM* GetThumbnail() { return &Thumbnail; }

  Lexicon const& m_Texts;
};

// A button on each row that it applies to. Its parameter is the row.
class FileCommand : public DelegateCommand {
  Q_OBJECT
  FOR_VIEWS
  // The last part of the button's element path.
  Q_PROPERTY(QString Key MEMBER Key CONSTANT)
  Q_PROPERTY(QString Name MEMBER Name CONSTANT)
  Q_PROPERTY(QString IconKey MEMBER IconKey CONSTANT)

 public:
  using RowAction = std::function<void(FileItemVM&)>;
  using RowTest = std::function<bool(FileItemVM const&)>;

  FileCommand(QString key, QString name, QString iconKey, RowTest availableForFile, RowAction const& action);

  QString Key;
  QString Name;
  QString IconKey;
  RowTest AvailableForFile;
};

}  // namespace Kavrel::Orvo
