#include "gui/framework/look/Icons.h"

#include <QFile>
#include <QStringTokenizer>

#include "foundation/Log.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

Icons::Icons(QString const& table, QObject* parent) : QObject(parent) {
  for (QStringView const line : QStringTokenizer{table, u'\n'}) {
    qsizetype const equals = line.indexOf(u" = ");
    if (equals < 0 || line.startsWith(u'#')) continue;
    char32_t const codePoint = line.mid(equals + 3).split(u' ').front().toUInt(nullptr, 16);
    m_Glyphs.insert(line.first(equals).trimmed().toString(), QString::fromUcs4(&codePoint, 1));
  }
}

Icons* Icons::create(QQmlEngine* engine, QJSEngine*) { return Provided<Icons>(engine); }

QString Icons::Table() {
  QFile file(":/orvo/icons.txt");
  return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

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
