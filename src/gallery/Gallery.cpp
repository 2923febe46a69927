/*
 * Fills the application's frame with fixed sample content and renders single QML pages to images.
 * The constructor provides the sample objects to the engine with which Picture later creates a
 * page. Pages and Url translate between the resource files and the short page names that Picture
 * takes.
 */
#include "gallery/Gallery.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QDir>
#include <QQmlComponent>
#include <QQuickWindow>
#include <stdexcept>

#include "foundation/AssetsManager.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

Gallery::Gallery()
    : m_Lexicon(AssetsManager::Folder() + "/texts", "en-us"),
      m_Frame(m_Lexicon, m_Units, m_Frames),
      m_Samples(m_Frame, m_Lexicon, m_Frames),
      m_LiveSamples(m_Samples.Popups()) {
  auto const nothing = [] {};
  m_Workflow.AddTask("Prepare", "Icon.Prepare.Connect", "Prepare_tooltip", nothing).SetIsEnabled(false);
  m_Workflow.AddTask("Measure", "Icon.Measure", "Measure", nothing);
  m_Workflow.AddTask("Result", "Icon.Result", "Result", nothing);
  m_Workflow.AddTask("Report", "Icon.Report", "Report", nothing);
  m_Workflow.SetActiveTask("Measure");

  m_Frame.Root.SetTitle("Values");
  m_Frame.Root.SetSubTitle("Gearbox 3, north hall");
  m_Frame.Root.SetWorkflow(&m_Workflow);
  m_Frame.Root.SetIsManualEnabled(true);
  m_Frame.Root.SetViewModel(&m_Page);
  m_Frame.ProvideTo(m_Engine);
  m_Samples.ProvideTo(m_Engine);
  Provide(m_Engine, m_LiveSamples);
  Provide(m_Engine, m_PlotSamples);
}

QStringList Gallery::Pages() {
  QStringList pages = QDir(":/qt/qml/Orvo/Gallery").entryList({"*Page.qml"}, QDir::Files, QDir::Name);
  // The suffix Page.qml has 8 characters: ValuesPage.qml becomes Values, and Url appends the
  // suffix again.
  for (QString& page : pages) page.chop(8);
  return pages;
}

QUrl Gallery::Url(QString const& page) { return QUrl("qrc:/qt/qml/Orvo/Gallery/" + page + "Page.qml"); }

QImage Gallery::Picture(QString const& page) {
  QQuickWindow window;
  window.resize(1280, 800);
  QQmlComponent component(&m_Engine, Url(page));
  if (component.isError()) throw std::runtime_error(component.errorString().toStdString());
  std::unique_ptr<QObject> const object(component.createWithInitialProperties({{"width", 1280}, {"height", 800}}));
  auto* const item = qobject_cast<QQuickItem*>(object.get());
  // Reached with a null item both when creation failed and when the root object is not a visual
  // item.
  if (!item) throw std::runtime_error(component.errorString().toStdString());
  // This sets just the visual parent; object still owns the item and, being declared after window,
  // is destroyed before it.
  item->setParentItem(window.contentItem());
  window.show();
  QImage picture = window.grabWindow();
  // last starts as a null image, so a valid first picture is followed by at least one wait of
  // about 100 ms, in which events are processed. Each round keeps the previous picture and grabs a
  // new one until two in a row are equal, so the page has to come to rest.
  for (QImage last; last != picture;) {
    QDeadlineTimer const soon(100);
    while (!soon.hasExpired()) QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
    last = std::exchange(picture, window.grabWindow());
  }
  return picture;
}

}  // namespace Kavrel::Orvo
