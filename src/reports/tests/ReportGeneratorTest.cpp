#include "reports/ReportGenerator.h"

#include <gmock/gmock.h>

#include <QTemporaryDir>

#include "platform/Files.h"
#include "reports/engine/ReportError.h"
#include "reports/engine/tests/SheetTemplate.h"
#include "testing/TestData.h"
#include "testing/WaitUntil.h"

namespace Kavrel::Orvo {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

constexpr UnitAttribute SmallLength(Quantity::Length, Classification::Small);

struct FootRow {
  int Index;
  QString Value;
  bool IsLocked;
  QString Label() const { return "F" + QString::number(Index + 1); }

  static std::vector<ReportColumn<FootRow>> Columns() {
    return {{"Index", &FootRow::Index},
            {"Value", &FootRow::Value},
            {"IsLocked", &FootRow::IsLocked},
            {"Label", &FootRow::Label}};
  }
};

ReportImage Picture(int width) { return *ReportImage::From(QImage(width, 10, QImage::Format_RGB32)); }

class BaseReportVM : public IReportVM {
 public:
  QString FileName() const override { return "Pump 7"; }
  QString Operator() const override { return "Ada"; }
  QString Company() const override { return "Mill"; }
  QString Fileprog() const override { return "Horizontal Shaft Alignment"; }

  void DeclareTags(ReportTags& tags) override {
    tags.Value("FILENAME", [this] { return FileName(); });
    tags.Value("Points", [] { return 1; });
    tags.Value("Date", [] { return QDateTime(QDate(2026, 3, 7), QTime(8, 5)); });
    tags.Value("m-caption", "m1", [] { return "S"; });
    tags.Value("m-caption", "m2", [] { return "M"; });
  }
};

class PumpReportVM : public BaseReportVM {
 public:
  std::vector<std::shared_ptr<ImageResult>> Waiting;

  void DeclareTags(ReportTags& tags) override {
    BaseReportVM::DeclareTags(tags);
    tags.Value("Points", [] { return 2; });
    tags.Value("m-caption", "m2", [] { return "X"; });
    tags.Value("SM", SmallLength, [] { return 12.26; });
    tags.Value("tolerance", "o", SmallLength, [] { return std::numeric_limits<double>::quiet_NaN(); });
    tags.Value("Broken", []() -> QString { throw std::runtime_error("no session"); });
    tags.Table("Feet", [] { return std::vector<FootRow>{{0, "0.1", false}, {1, "0.2", true}}; });
    tags.Table("Shims", SmallLength, [] { return ReportTableList{{1, 0.26, "mm"}}; });
    tags.Table("None", [] { return ReportTableList(); });
    tags.Function("softfoot", SmallLength, [](QString const& text) { return ParseParameters(text).at(0).toDouble(); });
    tags.Function("CouplingMeasurement", [](QStringList const& parameters) { return parameters.join('|'); });
    tags.Function("Photo", [](QString const& path) { return path; });
    tags.Function("Fails", [](QStringList const&) -> bool { throw std::invalid_argument("Wrong # of parameters"); });
    tags.Function("IMG", [this](QString const& type) -> std::optional<LatePicture> {
      if (type == "/none") return {};
      return [this](std::shared_ptr<ImageResult> const& result) { Waiting.push_back(result); };
    });
    tags.Fill("GRADING_V1", [] { return QColor(183, 237, 98); });
    tags.Fill("Grading", [](QStringList const& parameters) {
      return parameters.at(2) == "0" ? QColor(Qt::red) : QColor(Qt::transparent);
    });
  }
};

class ReportGeneratorTest : public testing::Test {
 protected:
  void WriteTemplate(QString const& name, std::vector<QStringList> const& rows) {
    SheetTemplate(rows).Save(Path(name));
  }
  QString Path(QString const& name) const { return m_Folder.filePath(name); }

  void Start() {
    auto vm = std::make_unique<PumpReportVM>();
    m_Vm = vm.get();
    m_Generator.emplace(m_Services, ExcelTemplate{"Shaft-Full", "Full", Path("Shaft-Full.xlsx")}, m_Folder.path(),
                        std::move(vm));
    m_Routine = m_Routines.Start(m_Generator->Create());
  }
  void StepUntil(std::function<bool()> const& isDone) {
    WaitUntil(isDone, "the report", [this] { m_Frames.Step(); });
  }
  void Finish() {
    StepUntil([this] { return !m_Routines.IsRunning(m_Routine); });
  }
  // The saved cells, row by row.
  std::vector<std::string> SavedRows() {
    Workbook const saved =
        Workbook::Load(ReadFile(m_Generator->Report()->Save(Path("report")), 1 << 20), "report.xlsx");
    std::vector<std::string> rows;
    for (Row const& row : saved.Sheets.front().Rows) {
      QStringList texts;
      for (Cell const& cell : row.Cells) {
        auto const& fill = saved.FormatOf(cell).Fill;
        texts.push_back(CellText(cell.Value) + (fill ? "#" + QString::number(*fill, 16) : QString()));
      }
      rows.push_back(texts.join(';').toStdString());
    }
    return rows;
  }

  QTemporaryDir m_Folder;
  ManualClock m_Clock;
  FrameLoop m_Frames{m_Clock};
  ReportFontCollection const& m_Fonts = ReportFontCollection::OfTheSystem();
  TestLexicon const m_Lexicon{{{"report_template_ResultBox", "Result"}}};
  UnitAndResolutionHandler m_Units;
  ThreadHelper m_Threads{m_Frames};
  ReportServices const m_Services{m_Frames, m_Threads, m_Fonts, m_Lexicon, m_Units, "Orvo", "https://example.com"};
  PumpReportVM* m_Vm = nullptr;
  std::optional<ReportGenerator> m_Generator;
  Routines m_Routines{m_Frames};
  Routines::Handle m_Routine = 0;
};

TEST_F(ReportGeneratorTest, FillsTagsOfEveryKind) {
  WriteTemplate(
      "Shaft-Full.xlsx",
      {{"", "{{FILENAME}}", "{{Points}}", "{{Date}}", "{{SM}}", "{{tolerance('/o')}}"},
       {"", "{{m-caption('/m1')}}", "{{m-caption('/m2')}}", "{{m-caption('/M1')}}", "{{m-caption()}}", "{{Broken}}"},
       {"each Feet"},
       {"", "{{Feet.Label}}", "{{Feet.Value}}", "{{Feet.IsLocked}}"},
       {"end"},
       {"each Shims"},
       {"", "{{Shims.Column1}}", "{{Shims.Column2}}", "{{Shims.Column3}}", "{{Shims.Column12}}"},
       {"end"},
       {"each None"},
       {"", "({{None.Column1}})"},
       {"end"},
       {"", "{{softfoot('/3')}}", "{{CouplingMeasurement('V, Offset ,' & 0)}}", "{{Photo('a, b.jpg')}}",
        "{{Fails('x')}}"},
       {"", "{{T('Result Box')}}", "{{T()}}", "{{Truncate('Alignment', 5)}}", "{{Truncate('Alignment', 20)}}",
        "{{Truncate('x')}}", "{{Truncate('Alignment', '5')}}", "{{Truncate('Alignment', 'five')}}"},
       {"", "1{{fill GRADING_V1}}", "2{{fill Grading('V,Offset,0')}}", "3{{fill Grading('V,Offset,1')}}",
        "{{IMG('/none')}}"}});
  Start();
  Finish();
  ASSERT_TRUE(m_Generator->Report());
  EXPECT_FALSE(m_Generator->ContainsPhoto());
  EXPECT_THAT(SavedRows(),
              ElementsAre("Pump 7;2;03/07/2026;12.3;---", "S;X;;#VALUE!;", "F1;0.1;FALSE", "F2;0.2;TRUE", "1;0.3;mm;",
                          "()", "3.0;V|Offset|0;a, b.jpg;",
                          "Result;#VALUE!;Align...;Alignment;#VALUE!;Align...;#VALUE!", "1#ffb7ed62;2#ffff0000;3;"));
  EXPECT_EQ(m_Generator->Report()->SaveAsPdf(Path("report")).size(), 1u);
  EXPECT_TRUE(ReadFile(Path("report.pdf"), 1 << 20).startsWith("%PDF"));
}

TEST_F(ReportGeneratorTest, WaitsForEachPictureInTurn) {
  QDir(m_Folder.path()).mkdir("Components");
  WriteTemplate("Components/_Photo.xlsx", {{"", "photos"}});
  WriteTemplate("Shaft-Full.xlsx", {{"", "{{IMG('/a')}}", "{{IMG('/b')}}", "{{IMG('/c')}}"},
                                    {"if Points > 2"},
                                    {"include \"Components/_Photo.xlsx\""},
                                    {"end"}});
  Start();
  StepUntil([this] { return m_Vm->Waiting.size() == 1; });
  for (int frame = 0; frame < 6; ++frame) m_Frames.Step();
  EXPECT_EQ(m_Vm->Waiting.size(), 1);
  m_Vm->Waiting[0]->SetImage([] { return Picture(20); });
  StepUntil([this] { return m_Vm->Waiting.size() == 2; });
  m_Vm->Waiting[1].reset();  // dropped: it can no longer be set
  StepUntil([this] { return m_Vm->Waiting.size() == 3; });
  EXPECT_TRUE(m_Routines.IsRunning(m_Routine));
  Log::ResetLog();
  m_Clock.Advance(10);
  Finish();
  ASSERT_EQ(Log::GetLog(LogLevel::Error).size(), 1);
  EXPECT_EQ(Log::GetLog(LogLevel::Error)[0].Text, "The SetImage method was not called within 10s");
  EXPECT_TRUE(m_Generator->ContainsPhoto());  // though it shows none
  Workbook const saved = Workbook::Load(ReadFile(m_Generator->Report()->Save(Path("report")), 1 << 20), "report.xlsx");
  ASSERT_EQ(saved.Sheets[0].Rows[0].Pictures.size(), 1);
  EXPECT_EQ(saved.Sheets[0].Rows[0].Pictures[0].Image.Width(), 20);
}

// A report is made completely or not at all, and the error says where to look.
TEST_F(ReportGeneratorTest, FailsWithTheCellThatIsWrong) {
  WriteTemplate("Shaft-Full.xlsx", {{"", "{{FILENAME}}"}, {"", "", "{{Speed}}"}});
  std::string error;
  auto const failed = m_Frames.ActionFailed.Subscribe([&](std::exception_ptr const& exception) {
    try {
      std::rethrow_exception(exception);
    } catch (std::exception const& reason) {
      error = reason.what();
    }
  });
  Start();
  Finish();
  EXPECT_FALSE(m_Generator->Report());
  EXPECT_THAT(error, HasSubstr("Shaft-Full.xlsx, sheet \"Page\", cell C2: there is no value \"Speed\""));

  QFile::remove(Path("Shaft-Full.xlsx"));
  Start();
  Finish();
  EXPECT_FALSE(m_Generator->Report());
  EXPECT_THAT(error, HasSubstr("Shaft-Full.xlsx"));
}

TEST(ReportTags, SplitsParameters) {
  EXPECT_THAT(ParseParameters("x/h_offset/1 /\"Arrow_Down\"/ä9"), ElementsAre("h_offset", "1", "\"Arrow_Down\"", "ä9"));
  EXPECT_THAT(ParseParameters("none"), IsEmpty());
  EXPECT_THROW(UnitAttribute(Quantity::Length, Classification::Unknown), std::invalid_argument);
}

TEST(ReportTags, AColourIsNamedByItsNumber) {
  auto const color = TBgColorFormat();
  EXPECT_EQ(color({QString("-65536")}), qRgb(255, 0, 0));
  EXPECT_EQ(color({255.0}), qRgb(0, 0, 255)) << "it is never transparent";
  EXPECT_THROW(color({QString("red")}), ReportError);
  EXPECT_THROW(color({}), ReportError);
}

TEST(ReportTableRow, ShowsTwelveColumns) {
  ReportTableRow row;
  for (int const column : {0, 11, 12, 99}) row.SetColumnValue(column, QString::number(column));
  for (int const column : {-1, 100}) EXPECT_THROW(row.SetColumnValue(column, 1), std::out_of_range);
  ReportTable const table = ToTable(ReportTableList{row}, UnitAndResolutionHandler(), {});
  EXPECT_EQ(table.Columns.size(), 12);
  EXPECT_EQ(CellText(table.Rows[0][11]), "11");
}

TEST(TemplateManager, SortsTemplatesByProgram) {
  QTemporaryDir const folder;
  QDir(folder.path()).mkdir("Components");
  for (char const* const name : {"Shaft-A-basic", "shaft-B-Default", "SHAFT-C", "Shaft", "Lathe-A", "_Photo-x",
                                 "~Shaft-A", "Components/Values-D-x-y"})
    WriteFileSafely(folder.filePath(name) + ".xlsx", "");
  TemplateManager const manager(folder.path());
  auto const names = [&](ProgramType program) {
    QStringList list;
    for (auto const& report : manager.GetTemplates(program)) list.push_back(report.FileName);
    return list.join(' ');
  };
  EXPECT_EQ(names(ProgramType::Shaft), "SHAFT-C shaft-B-Default Shaft-A-basic");
  EXPECT_EQ(names(ProgramType::Values), "Values-D-x-y");
  EXPECT_EQ(names(ProgramType::Vib), "");
  ExcelTemplate const& added = manager.GetTemplate("shaft-a-BASIC");
  EXPECT_EQ(added.Name(Lexicon(AssetsFolder() + "/texts")), "A");  // there is no text for it
  EXPECT_THROW(manager.GetTemplate("Shaft"), std::invalid_argument);
}

}  // namespace
}  // namespace Kavrel::Orvo
