#pragma once

#include <QString>
#include <QStringList>

namespace Kavrel::Orvo {

// The help manual: pages in a folder for each language, with anchors that the application's pages open by bookmark.
class HelpManual {
 public:
  explicit HelpManual(QString folder) : m_Folder(std::move(folder)) {}

  // The start page in the language ("pt-br"), else in its general form ("pt"), else in English; empty without a manual.
  QString GetLocalizedManualFilePath(QString const& languageCode) const;
  // The address for a browser; empty without a manual.
  QString HelpManualURLForBookmark(QString const& bookmark, QString const& languageCode) const;
  // The bookmarks that the manual knows, in order; for the checks of the developer mode.
  QStringList GetValidHelpManualBookmarks() const;

 private:
  QString m_Folder;
};

}  // namespace Kavrel::Orvo
