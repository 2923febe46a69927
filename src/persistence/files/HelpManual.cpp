#include "persistence/files/HelpManual.h"

#include <QFileInfo>
#include <QUrl>

#include "foundation/Log.h"
#include "platform/Files.h"
#include "platform/xml/XmlElement.h"

namespace Kavrel::Orvo {
namespace {

void CollectNames(XmlElement const& element, QStringList& names) {
  if (QString const* const name = element.Attribute(u"Name"); name && element.Name == "Map") names << *name;
  for (XmlElement const& child : element.Children) CollectNames(child, names);
}

}  // namespace

QString HelpManual::GetLocalizedManualFilePath(QString const& languageCode) const {
  for (QString const& language : {languageCode.toLower(), languageCode.toLower().section('-', 0, 0), QString("en")}) {
    QString const page = m_Folder + '/' + language + "/Default.htm";
    if (QFileInfo::exists(page)) return page;
  }
  QString const page = m_Folder + "/Default.htm";
  return QFileInfo::exists(page) ? page : QString();
}

QString HelpManual::HelpManualURLForBookmark(QString const& bookmark, QString const& languageCode) const {
  QString const page = GetLocalizedManualFilePath(languageCode);
  if (page.isEmpty()) return {};
  QUrl url = QUrl::fromLocalFile(page);
  if (!bookmark.isEmpty()) url.setFragment("cshid=" + bookmark);
  return url.toString(QUrl::FullyEncoded);
}

QStringList HelpManual::GetValidHelpManualBookmarks() const {
  QStringList names;
  try {
    CollectNames(XmlElement::Parse(ReadFile(m_Folder + "/en/Data/Alias.xml", 16 << 20)), names);
  } catch (std::exception const& exception) {
    Log::Exception("FileHelper", exception);
  }
  names.sort();
  return names;
}

}  // namespace Kavrel::Orvo
