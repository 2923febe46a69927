#include "reports/ReportTags.h"

#include <QRegularExpression>

#include "foundation/Log.h"
#include "reports/engine/ReportError.h"

namespace Kavrel::Orvo {
namespace {

// A tag that fails leaves its cell empty; the rest of the report is made.
template <class F>
auto Guarded(F const& read) -> decltype(read()) {
  try {
    return read();
  } catch (std::exception const& error) {
    Log::Exception(ReportTags::MODULE, error);
    return {};
  }
}

std::optional<QRgb> VisibleColor(QColor const& color) {
  return color.isValid() && color.alpha() > 0 ? std::optional(color.rgb()) : std::nullopt;
}

}  // namespace

QStringList ParseParameters(QString const& text) {
  static QRegularExpression const word(QStringLiteral("(?<=/)[\\w\"]+"),
                                       QRegularExpression::UseUnicodePropertiesOption);
  QStringList words;
  for (auto const& match : word.globalMatch(text)) words.push_back(match.captured());
  return words;
}

QStringList ReportTags::SplitAtCommas(QString const& text) {
  QStringList parts = text.split(',');
  for (QString& part : parts) part = part.trimmed();
  return parts;
}

void ReportTags::Add(QString const& name, std::function<void(TemplateRun&)> registration) {
  std::erase_if(m_Tags, [&](Tag const& tag) { return tag.Name == name; });
  m_Tags.push_back({name, std::move(registration)});
}

void ReportTags::AddValue(QString const& name, QString const& argument, Getter getter) {
  if (argument.isEmpty()) {
    return Add(name, [=](TemplateRun& run) { run.SetValue(name, Guarded(getter)); });
  }
  auto& values = m_Arguments[name];
  std::erase_if(values, [&](auto const& value) { return value.first == argument; });
  values.emplace_back(argument, std::move(getter));
}

void ReportTags::AddTable(QString const& name, std::function<ReportTable()> getter) {
  Add(name, [=](TemplateRun& run) {
    run.AddTable(name, [=] {
      auto table = Guarded([&] { return std::optional(getter()); });
      if (!table) Log::Error(MODULE, u"The list is null for {0}", name);
      return table;
    });
  });
}

void ReportTags::AddFunction(QString const& name, std::function<CellValue(QString const&)> function) {
  Add(name, [=](TemplateRun& run) {
    run.SetUserFunction(name, [=](TemplateRun::Arguments const& arguments) {
      return Guarded([&] { return function(arguments.empty() ? QString() : CellText(arguments.front())); });
    });
  });
}

void ReportTags::Fill(QString const& name, std::function<QColor(QStringList const&)> color) {
  Add(name, [=](TemplateRun& run) {
    run.SetUserFormat(name, [=](TemplateRun::Arguments const& arguments) {
      if (arguments.empty()) throw ReportError(Format(u"the format \"{0}\" needs a parameter", name));
      return Guarded([&] { return VisibleColor(color(SplitAtCommas(CellText(arguments.front())))); });
    });
  });
}

void ReportTags::Fill(QString const& name, std::function<QColor()> color) {
  Add(name, [=](TemplateRun& run) {
    run.SetUserFormat(name, [=](TemplateRun::Arguments const& arguments) {
      if (!arguments.empty()) throw ReportError(Format(u"the format \"{0}\" has no parameters", name));
      return Guarded([&] { return VisibleColor(color()); });
    });
  });
}

void ReportTags::Register(TemplateRun& run) const {
  for (Tag const& tag : m_Tags) tag.Register(run);
  for (auto const& [name, values] : m_Arguments) {
    run.SetUserFunction(name, [&values](TemplateRun::Arguments const& arguments) -> CellValue {
      if (arguments.size() != 1 || IsEmpty(arguments.front())) return CellError::Value();
      QStringList const words = ParseParameters(CellText(arguments.front()));
      for (auto const& [argument, getter] : values)
        if (words.contains(argument)) return Guarded(getter);
      return {};
    });
  }
}

TemplateRun::UserFunction TranslationFunction(Lexicon const& lexicon) {
  return [&lexicon](TemplateRun::Arguments const& arguments) -> CellValue {
    if (arguments.size() != 1 || IsEmpty(arguments.front())) return CellError::Value();
    return lexicon["report_template_" + CellText(arguments.front()).remove(' ')];
  };
}

TemplateRun::UserFunction TruncateFunction() {
  return [](TemplateRun::Arguments const& arguments) -> CellValue {
    bool isNumber = false;
    double const length = arguments.size() == 2 ? CellText(arguments[1]).toDouble(&isNumber) : 0;
    if (!isNumber || IsEmpty(arguments.front())) return CellError::Value();
    QString const text = CellText(arguments.front());
    return text.size() > length ? text.left(static_cast<qsizetype>(length)) + "..." : text;
  };
}

TemplateRun::UserFormat TBgColorFormat() {
  return [](TemplateRun::Arguments const& arguments) -> std::optional<QRgb> {
    bool isNumber = false;
    int const color = arguments.size() == 1 ? CellText(arguments.front()).toInt(&isNumber) : 0;
    if (!isNumber) throw ReportError(QStringLiteral("the format of a colour needs one parameter, a whole number"));
    return QColor::fromRgb(static_cast<QRgb>(color)).rgb();
  };
}

}  // namespace Kavrel::Orvo
