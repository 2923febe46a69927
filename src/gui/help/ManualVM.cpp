#include "gui/help/ManualVM.h"

#include <QRegularExpression>
#include <QTextDocumentFragment>

namespace Kavrel::Orvo {

ManualVM::ManualVM(QString const& page) {
  static QRegularExpression const section("<section>(.*?)<h([12])>(.*?)</h[12]>(.*?)</section>",
                                          QRegularExpression::DotMatchesEverythingOption);
  static QRegularExpression const anchor("<a id=\"(.*?)\"");
  for (QRegularExpressionMatch const& match : section.globalMatch(page)) {
    ManualSection found{QTextDocumentFragment::fromHtml(match.captured(3)).toPlainText(), match.captured(4), {}};
    QString const anchors = match.captured(1);
    for (QRegularExpressionMatch const& id : anchor.globalMatch(anchors)) found.Anchors << id.captured(1);
    if (match.captured(2) == "1" || m_Contents.empty()) {
      m_Chapters << found.Title;
      m_Contents.emplace_back();
    }
    m_Contents.back().push_back(std::move(found));
  }
}

void ManualVM::OpenLink(QString const& address) {
  QString const anchor = address.section('#', 1);
  for (int chapter = 0; chapter < std::ssize(m_Contents); ++chapter) {
    for (int section = 0; section < std::ssize(m_Contents[chapter]); ++section) {
      if (m_Contents[chapter][section].Anchors.contains(anchor)) return Open(chapter, section);
    }
  }
  OpenChapter(0);
}

void ManualVM::Open(int chapter, int section) {
  if (chapter < 0 || chapter >= std::ssize(m_Contents)) return;
  if (chapter != ChapterIndex()) {
    std::vector<std::unique_ptr<ManualSectionVM>> rows;
    for (ManualSection const& content : m_Contents[chapter]) {
      auto& row = rows.emplace_back(std::make_unique<ManualSectionVM>());
      row->SetTitle(content.Title);
      row->SetHtml(content.Html.trimmed());
    }
    Sections.Reset(std::move(rows));
  }
  SetChapterIndex(chapter);
  SetSectionIndex(section);
  Q_EMIT opened();
}

}  // namespace Kavrel::Orvo
