#include "gui/framework/look/Icons.h"

#include "foundation/Log.h"
#include "foundation/texts/TextFile.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

Icons::Icons(QByteArray const& table, QObject* parent) : QObject(parent) {
  TextFile const file = ReadTextFile(table);
  for (QString const& problem : file.Problems) Log::Error("Icons", u"{0}", problem);
  for (auto entry = file.Texts.begin(); entry != file.Texts.end(); ++entry) {
    char32_t const codePoint = entry->section(' ', 0, 0).toUInt(nullptr, 16);
    m_Glyphs.insert(entry.key(), QString::fromUcs4(&codePoint, 1));
  }
}

Icons* Icons::create(QQmlEngine* engine, QJSEngine*) { return Provided<Icons>(engine); }

QString Icons::Glyph(QString const& key) const {
  auto const glyph = m_Glyphs.find(key);
  if (glyph != m_Glyphs.end()) return *glyph;
  Log::Error("Icons", u"No Icon defined for key: {0}", key);
  return {};
}

QStringList Icons::Keys() const {
  QStringList keys = m_Glyphs.keys();
  keys.sort();
  return keys;
}

}  // namespace Kavrel::Orvo
