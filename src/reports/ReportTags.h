#pragma once

#include <QStringList>
#include <map>
#include <type_traits>

#include "foundation/texts/Lexicon.h"
#include "reports/ReportTable.h"

namespace Kavrel::Orvo {

// Each run of word characters and double quotes that follows a slash: "/h_offset/1" gives "h_offset" and "1".
QStringList ParseParameters(QString const& text);

// What a report view model offers to templates, under the names that they use:
//
//   tags.Value("FILENAME", [this] { return FileName(); });
//   tags.Value("SM", LengthMedium, [this] { return m_Model.SM(); });                  a measured number, with its unit
//   tags.Value("m-caption", "m1", [this] { return FirstMachine(); });                 {{m-caption("/m1")}}
//   tags.Table("Photos", [this] { return Photos(); });                                typed rows, or a ReportTableList
//   tags.Function("Photo", [this](QString const& path) { return Photo(path); });      one text
//   tags.Function("TolImg", [this](QStringList const& parameters) { … });             texts between commas
//   tags.Fill("GRADING_V1", [this] { return V1Color(); });                            {{fill GRADING_V1}}
//   tags.Fill("Grading", [this](QStringList const& parameters) { … });                {{fill Grading("V,Offset,0")}}
//
// A derived view model declares after its base; the later of two with the same name counts. Values are read once,
// tables once at their first use, functions at each use. All of it runs on the main thread. What throws is logged and
// leaves its cell empty.
class ReportTags {
 public:
  static constexpr char const* MODULE = "ReportGenerator";

  explicit ReportTags(UnitAndResolutionHandler const& units) : m_Units(units) {}

  template <std::invocable Getter>
  void Value(QString const& name, Getter getter) {
    AddValue(name, {}, [getter] { return ToCellValue(getter()); });
  }
  template <std::invocable Getter>
  void Value(QString const& name, UnitAttribute unit, Getter getter) {
    AddValue(name, {}, WithUnit(unit, getter));
  }
  template <std::invocable Getter>
  void Value(QString const& name, QString const& argument, Getter getter) {
    AddValue(name, argument, [getter] { return ToCellValue(getter()); });
  }
  template <std::invocable Getter>
  void Value(QString const& name, QString const& argument, UnitAttribute unit, Getter getter) {
    AddValue(name, argument, WithUnit(unit, getter));
  }

  template <std::invocable Getter>
  void Table(QString const& name, Getter getter) {
    if constexpr (std::same_as<std::invoke_result_t<Getter>, ReportTableList>)
      AddTable(name, [this, getter] { return ToTable(getter(), m_Units, {}); });
    else
      AddTable(name, [getter] { return ToTable(getter()); });
  }
  void Table(QString const& name, UnitAttribute unit, std::function<ReportTableList()> const& getter) {
    AddTable(name, [this, unit, getter] { return ToTable(getter(), m_Units, unit); });
  }

  template <class F>
  void Function(QString const& name, F function) {
    AddFunction(name, [function](QString const& text) { return ToCellValue(function(Parameters<F>(text))); });
  }
  template <class F>
  void Function(QString const& name, UnitAttribute unit, F function) {
    AddFunction(name, [this, unit, function](QString const& text) {
      return CellValue(FormatNumericValue(function(Parameters<F>(text)), unit, m_Units));
    });
  }

  // No colour, or a transparent one, leaves the cell as it is.
  void Fill(QString const& name, std::function<QColor(QStringList const&)> color);
  void Fill(QString const& name, std::function<QColor()> color);

  // Reads the values and registers everything with the run.
  void Register(TemplateRun& run) const;

 private:
  using Getter = std::function<CellValue()>;
  struct Tag {
    QString Name;
    std::function<void(TemplateRun&)> Register;
  };

  template <class F>
  Getter WithUnit(UnitAttribute unit, F getter) const {
    return [this, unit, getter] { return CellValue(FormatNumericValue(getter(), unit, m_Units)); };
  }
  template <class F>
  static auto Parameters(QString const& text) {
    if constexpr (std::is_invocable_v<F, QStringList const&>)
      return SplitAtCommas(text);
    else
      return text;
  }
  static QStringList SplitAtCommas(QString const& text);

  void Add(QString const& name, std::function<void(TemplateRun&)> registration);
  void AddValue(QString const& name, QString const& argument, Getter getter);
  void AddTable(QString const& name, std::function<ReportTable()> getter);
  void AddFunction(QString const& name, std::function<CellValue(QString const&)> function);

  UnitAndResolutionHandler const& m_Units;
  std::vector<Tag> m_Tags;
  std::map<QString, std::vector<std::pair<QString, Getter>>> m_Arguments;  // of the values that share a name
};

// {{T("Result")}}: the user's text for "report_template_Result"; blanks in the key do not count.
TemplateRun::UserFunction TranslationFunction(Lexicon const& lexicon);
// {{Truncate(Name, 18)}}: a longer text is cut and ends in "...".
TemplateRun::UserFunction TruncateFunction();
// A format whose parameter is a colour as a signed number of 32 bits: "-65536" is red.
TemplateRun::UserFormat TBgColorFormat();

}  // namespace Kavrel::Orvo
