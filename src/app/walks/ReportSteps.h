#pragma once

#include "app/tests/AppWindow.h"
#include "programs/framework/ProgramBase.h"
#include "reports/page/GenericReportPageVM.h"
#include "reports/tests/SavedReports.h"

namespace Kavrel::Orvo {

// What a user does on the report page of any program.
class ReportSteps {
 public:
  explicit ReportSteps(AppWindow& app) : m_App(app) {}

  GenericReportPageVM& Page() const {
    auto& program = dynamic_cast<ProgramBase&>(*m_App.Application.Programs.Running());
    return dynamic_cast<GenericReportPageVM&>(*program.CurrentVM());
  }
  // Workers run in real time, so the application's clock sets no limit here.
  void WaitForReport() const {
    m_App.Application.Sessions.WaitForDisk();  // the report changes when the measurement is finished
    while (Page().ReportIsRendering()) m_App.Run(0.02);
  }
  void Open() const {
    m_App.TapText("Report");
    WaitForReport();
  }
  void Finish(QString const& name) const {
    m_App.Tap("report/finish");
    m_App.Write("root/name", name);
    m_App.Tap("root/finish");
    WaitForReport();
  }
  // Draws a looped line in the open signature dialog.
  void Sign() const {
    QQuickItem const& canvas = m_App.Element("root/signature");
    constexpr int Moves = 120;
    for (int i = 0; i <= Moves; ++i) {
      QPointF const at =
          canvas.mapToScene({150 + 4.0 * i + 40 * std::sin(i / 3.0), 130 + (90 - i / 2) * std::cos(i / 3.0)});
      auto const type = i == 0 ? QEvent::MouseButtonPress : i == Moves ? QEvent::MouseButtonRelease : QEvent::MouseMove;
      QMouseEvent touch(type, at, m_App.Window->mapToGlobal(at),
                        type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                        i == Moves ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
      QCoreApplication::sendEvent(m_App.Window, &touch);
    }
  }
  // Taps a button that saves, and returns the path of the new file; empty when nothing was saved.
  QString Save(QString const& button) const {
    QDir const folder(m_App.Application.Storage.GetPath(Location::Measurements));
    QStringList const before = QDir(folder.path()).entryList(QDir::Files);
    m_App.Tap(button);
    WaitForReport();
    for (QString const& name : folder.entryList(QDir::Files))
      if (!before.contains(name)) return folder.filePath(name);
    return {};
  }
  QString SavePdf(bool signs) const {
    m_App.Tap("report/savepdf");
    if (signs) Sign();
    return Confirmed(Save("root/save"));
  }
  QString SaveSpreadsheet() const { return Confirmed(Save("report/saveexcel")); }

 private:
  QString Confirmed(QString const& path) const {
    m_App.Window->grabWindow();  // lays the message out, so that the tap finds its button
    m_App.TapText("OK");
    return path;
  }

  AppWindow& m_App;
};

}  // namespace Kavrel::Orvo
