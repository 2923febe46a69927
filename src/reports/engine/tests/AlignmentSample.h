#pragma once

#include <QBuffer>
#include <QDir>
#include <QFile>
#include <QPainter>
#include <QProcess>

#include "platform/CompositeFormat.h"
#include "platform/Files.h"
#include "reports/engine/TextLayout.h"
#include "reports/engine/template/TemplateRun.h"
#include "testing/OutputOf.h"
#include "testing/TestData.h"

namespace Kavrel::Orvo {

// The script of the tests folder, run by the system's own Python, which has its packages.
inline QString RunScript(QString const& name, QStringList const& arguments) {
  return OutputOf(QStringLiteral("/usr/bin/python3"), QStringList(QDir::cleanPath(TestData("../" + name))) + arguments);
}

// A report of a shaft alignment with made-up data, over the templates of make_templates.py.
class AlignmentSample {
 public:
  explicit AlignmentSample(QString folder) : m_Folder(std::move(folder)) {}

  int PhotoCount = 2, MeasurementCount = 12;
  QString Notes = "Base plate cleaned, two shims of 0.5 mm below F2.";

  Workbook Fill(ReportFontCollection const& fonts) const {
    QString const path = m_Folder + "/alignment.xlsx";
    TemplateRun run(Workbook::Load(ReadFile(path, 1 << 20), QStringLiteral("alignment.xlsx")), m_Folder);
    AddValues(run);
    AddTables(run);
    AddFunctions(run);
    Workbook workbook = run.Run();
    FitRowHeights(workbook, fonts);
    workbook.Properties = {"Pump 7",
                           "Horizontal Shaft Alignment",
                           "Ada & Co",
                           "Mill <3>",
                           "https://example.com",
                           "Orvo",
                           QDateTime(QDate(2026, 3, 7), QTime(8, 5), Qt::UTC)};
    return workbook;
  }

  // A picture is drawn once: benchmarks measure the report, not the painter.
  static ReportImage Photo(int number) {
    static std::map<int, ReportImage> photos;
    auto const known = photos.find(number);
    return known != photos.end() ? known->second : photos.emplace(number, DrawPhoto(number)).first->second;
  }

 private:
  static ReportImage DrawPhoto(int number) {
    QImage photo(800, 600, QImage::Format_RGB32);
    QPainter painter(&photo);
    QLinearGradient hall(0, 0, 0, 600);
    hall.setColorAt(0, QColor::fromHsl(40 * number % 360, 60, 200));
    hall.setColorAt(1, QColor::fromHsl(40 * number % 360, 60, 60));
    painter.fillRect(photo.rect(), hall);
    for (int i = 0; i < 400; ++i) {  // as much detail as a photo has
      painter.setPen(QColor::fromHsl((i * 37 + number) % 360, 90, 120));
      painter.drawEllipse((i * 97 + number * 13) % 800, (i * 61) % 600, 20 + i % 60, 20 + i % 40);
    }
    painter.end();
    QByteArray jpeg;
    QBuffer buffer(&jpeg);
    photo.save(&buffer, "JPEG", 85);
    return *ReportImage::From(jpeg);
  }

  static ReportImage Machines() {
    static ReportImage const machines = DrawMachines();
    return machines;
  }
  static ReportImage DrawMachines() {
    QImage scene(1024, 512, QImage::Format_RGB32);
    scene.fill(QColor(0xf1f2e9));
    QPainter painter(&scene);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(0x6b6a61), 3));
    auto const box = [&](QColor color, QRect const& area) {
      painter.setBrush(color);
      painter.drawRoundedRect(area, 12, 12);
    };
    box(0xd8d6c3, {80, 430, 864, 30});
    box(0x393939, {130, 180, 280, 220}), box(0x00b2ff, {620, 200, 260, 200});
    box(0xb0b0a8, {410, 275, 210, 34}), box(0xecb600, {490, 245, 46, 94});
    for (int const x : {150, 350, 640, 820}) box(0x6b6a61, {x, 400, 40, 30});
    painter.end();
    return *ReportImage::From(scene);
  }

  static ReportImage Icon(QString const& name) {
    QImage icon(48, 48, QImage::Format_ARGB32);
    icon.fill(Qt::transparent);
    QPainter painter(&icon);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(0x393939), 5, Qt::SolidLine, Qt::RoundCap));
    int const lift = name.contains("up") ? -8 : 8;
    painter.drawLine(4, 24, 20, 24), painter.drawLine(28, 24 + lift, 44, 24 + lift);
    painter.end();
    QByteArray png;
    QBuffer buffer(&png);
    icon.save(&buffer, "PNG");
    return *ReportImage::From(png);
  }

  void AddValues(TemplateRun& run) const {
    QString const mark = QString::fromUtf8("\u2013 ");
    std::pair<char const*, CellValue> const values[] = {
        {"", QString()},
        {"FILENAME", "=Pump <7> & motor"},
        {"FILEDATETIME", "2026-03-07 08:05"},
        {"OPERATOR", "Ada & Co"},
        {"COMPANY", QString::fromUtf8("Stahlwerk Süd · Zażółć · Насос")},
        {"DETECTORSERIALNUMBERS", "1234"},
        {"RPM", "1480"},
        {"NOTES", Notes},
        {"distunit", "mm"},
        {"V_RESULT1_HEADING", "Offset (mm)"},
        {"V_RESULT2_HEADING", "Angle (mm/100 mm)"},
        {"V_RESULT1", "0.04"},
        {"V_RESULT2", "-0.12"},
        {"H_RESULT1", "---"},
        {"H_RESULT2", "+0.01"},
        {"softfoot_available", true},
        {"iscardan", false},
        {"HASPHOTO", PhotoCount > 0},
        {"HasSignature", true},
    };
    for (auto const& [name, value] : values) run.SetValue(name, value);
  }

  void AddTables(TemplateRun& run) const {
    run.AddTable("Couplings",
                 {{"index", "Method", "Icon", "Grade", "IsAdjusted"},
                  {{1.0, "Sweep", "/\"offset_up\"", 2.0, false}, {2.0, "9-12-3", "/\"offset_down\"", -1.0, true}}});
    ReportTable rows;
    for (int i = 1; i <= 12; ++i) rows.Columns.push_back(Format(u"Column{0}", i));
    for (int i = 1; i <= MeasurementCount; ++i) {
      rows.Rows.push_back({double(i),
                           i % 3 ? QString::fromUtf8("✓") : QString(),
                           "0.04",
                           "-0.12",
                           "---",
                           "0.01",
                           "98%",
                           "Sweep",
                           double(40 + i),
                           Format(u"08:{0:D2}", i % 60),
                           {},
                           {}});
    }
    run.AddTable("tblresultleft", rows);
    ReportTable photos{{"Path"}, {}};
    for (int i = 1; i <= PhotoCount; ++i) photos.Rows.push_back({Format(u"/media/photos, hall/photo_{0}.jpg", i)});
    run.AddTable("Photos", photos);
  }

  void AddFunctions(TemplateRun& run) const {
    using Arguments = TemplateRun::Arguments;
    run.SetUserFunction("T", [](Arguments const& arguments) { return CellText(arguments.at(0)); });
    run.SetUserFunction("Truncate", [](Arguments const& arguments) -> CellValue {
      if (arguments.size() != 2) return CellError::Value();
      return CellText(arguments[0]).left(static_cast<int>(std::get<double>(arguments[1]))) + "...";
    });
    run.SetUserFunction("m-caption",
                        [](Arguments const& arguments) { return CellText(arguments.at(0)) == "/m1" ? "S" : "M"; });
    run.SetUserFunction("softfoot",
                        [](Arguments const& arguments) { return "0.0" + CellText(arguments.at(0)).mid(1); });
    run.SetUserFunction("CouplingMeasurement", [](Arguments const& arguments) { return CellText(arguments.at(0)); });
    run.SetUserFunction("IMG", [](Arguments const& arguments) -> CellValue {
      QString const type = CellText(arguments.at(0));
      if (type == "/machineview") return Machines();
      if (type.contains("offset")) return Icon(type);
      return {};
    });
    run.SetUserFunction("Photo", [](Arguments const& arguments) -> CellValue {
      return Photo(CellText(arguments.at(0)).section('_', 1).chopped(4).toInt());
    });
    for (char const* const name : {"GRADING_V1", "GRADING_V2", "GRADING_H2"})
      run.SetUserFormat(name, [](Arguments const&) { return 0xffb7ed62; });
    run.SetUserFormat("GRADING_H1", [](Arguments const&) { return 0xfffbb69e; });
    run.SetUserFormat("Grading", [](Arguments const& arguments) {
      return CellText(arguments.at(0)).endsWith("1") ? 0xfffbb69e : 0xffb7ed62;
    });
  }

  QString m_Folder;
};

}  // namespace Kavrel::Orvo
