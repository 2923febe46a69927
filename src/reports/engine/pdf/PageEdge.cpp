#include "reports/engine/pdf/PageEdge.h"

namespace Kavrel::Orvo {
namespace {

bool IsDigit(QChar c) { return c >= u'0' && c <= u'9'; }

}  // namespace

std::array<EdgeText, 3> ReadEdge(QStringView text, EdgeValues const& values) {
  std::array<EdgeText, 3> parts;
  EdgeText* part = &parts[1];
  for (qsizetype i = 0; i < text.size(); ++i) {
    if (text[i] != u'&' || i + 1 == text.size()) {
      part->Text += text[i];
      continue;
    }
    QChar const code = text[++i];
    switch (code.unicode()) {
      case u'L':
        part = &parts[0];
        break;
      case u'C':
        part = &parts[1];
        break;
      case u'R':
        part = &parts[2];
        break;
      case u'P':
        part->Text += QString::number(values.Page);
        break;
      case u'N':
        part->Text += QString::number(values.PageCount);
        break;
      case u'A':
        part->Text += values.Sheet;
        break;
      case u'F':
        part->Text += values.File;
        break;
      case u'D':
        part->Text += values.Time.toString(QStringLiteral("yyyy-MM-dd"));
        break;
      case u'T':
        part->Text += values.Time.toString(QStringLiteral("HH:mm"));
        break;
      case u'&':
        part->Text += code;
        break;
      case u'B':
        part->Font.IsBold = !part->Font.IsBold;
        break;
      case u'I':
        part->Font.IsItalic = !part->Font.IsItalic;
        break;
      case u'K':
        part->Font.Color = 0xff000000 | text.mid(i + 1, 6).toUInt(nullptr, 16);
        i += 6;
        break;
      case u'"': {
        qsizetype const end = text.indexOf(u'"', i + 1);
        QStringView const font = text.mid(i + 1, (end < 0 ? text.size() : end) - i - 1);
        qsizetype const comma = font.indexOf(u',');
        if (font.left(comma) != u"-") part->Font.Family = font.left(comma).toString();
        part->Font.IsBold = font.contains(u"Bold"), part->Font.IsItalic = font.contains(u"Italic");
        i = end < 0 ? text.size() : end;
        break;
      }
      default:
        if (!IsDigit(code)) break;
        qsizetype const start = i;
        while (i + 1 < text.size() && IsDigit(text[i + 1])) ++i;
        part->Font.Size = std::clamp(text.mid(start, i - start + 1).toDouble(), 1.0, 100.0);
    }
  }
  return parts;
}

}  // namespace Kavrel::Orvo
