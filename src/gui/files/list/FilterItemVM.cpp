#include "gui/files/list/FilterItemVM.h"

#include "foundation/texts/Lexicon.h"
#include "persistence/files/FileTag.h"

namespace Kavrel::Orvo {

FilterItemVM::FilterItemVM(QString const& tag, Lexicon const& texts) : m_Tag(tag) {
  bool const isCode = tag.startsWith(FileTag::QR);
  m_Icon = FileTag::IconKeyForTag(isCode ? FileTag::QR : tag);
  if (isCode)
    m_ViewTag = tag.sliced(FileTag::QR.size());
  else if (QString const key = FileTag::LanguageKeyForTag(tag); !key.isEmpty())
    m_ViewTag = texts[key];
  else
    m_ViewTag = tag.startsWith('@') ? tag.sliced(1) : tag;
}

}  // namespace Kavrel::Orvo
