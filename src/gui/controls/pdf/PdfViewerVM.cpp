#include "gui/controls/pdf/PdfViewerVM.h"

#include <QFileInfo>

#include "foundation/ThreadHelper.h"
#include "gui/controls/pdf/PdfRenderer.h"
#include "gui/dialogs/popups/PopupStack.h"

namespace Kavrel::Orvo {

void PdfViewerVM::Open(QString const& path) {
  if (path.isEmpty()) throw std::invalid_argument("path cannot be null or empty string");
  ClearPages();
  SetFileName(QFileInfo(path).fileName());
  m_Routines.Start(Load(path));
}

Routine PdfViewerVM::Load(QString path) {
  auto const document = std::make_shared<std::shared_ptr<PdfRenderer>>();
  Routine loading = m_Background.Finish(
      [document, path, closing = m_Closing.get_token()] { *document = std::make_shared<PdfRenderer>(path, closing); });
  co_await loading;
  SetHasFailed(!(*document)->IsValid());
  Routine showing = Show(*document);
  co_await showing;
}

Routine PdfViewerVM::Show(std::shared_ptr<PdfRenderer> document) {
  int const first = std::max(0, std::min(CurrentPageNumber(), document->Count() - 1));
  QImage image;
  Routine rendering = RenderPage(document, first, image);
  co_await rendering;

  m_Routines.Stop(m_Rendering);
  m_Document.reset();  // the view reports its position while the list changes
  while (Pages.Count() > document->Count()) Pages.RemoveAt(Pages.Count() - 1);
  for (auto const& page : Pages) page->SetImage({});
  while (Pages.Count() < document->Count()) Pages.Add(std::make_unique<PdfPage>());
  if (PdfPage* const page = Pages.At(first)) page->SetImage(image);
  m_Document = document;
  ScrollToNewPage(CurrentPageNumber());
}

void PdfViewerVM::ClearPages() {
  m_Routines.StopAll();
  m_Closing.request_stop();
  m_Closing = {};
  m_Document.reset();
  Pages.Clear();
  SetCurrentPageNumber(0);
  SetHasFailed(false);
}

void PdfViewerVM::ScrollToNewPage(int page) {
  page = std::max(0, std::min(page, Pages.Count() - 1));
  m_ScrollStep = page < CurrentPageNumber() ? -1 : 1;
  SetCurrentPageNumber(page);
  for (int i = 0; i < Pages.Count(); ++i) {
    if (!IsNearView(i)) Pages.At(i)->SetImage({});
  }
  if (m_Document && !m_Routines.IsRunning(m_Rendering)) m_Rendering = m_Routines.Start(RenderMissingPages());
}

void PdfViewerVM::ScrollToResult(SearchResult const& result) {
  constexpr double Margin = 5;  // pixels
  Q_EMIT scrollRequested(result.PageNumber, (result.PositionRectangle.top() - Margin) / PdfRenderer::Height);
}

int PdfViewerVM::NextMissingPage() const {
  for (int const step : {0, m_ScrollStep, -m_ScrollStep}) {
    PdfPage const* const page = Pages.At(CurrentPageNumber() + step);
    if (page && page->IsPlaceholder()) return CurrentPageNumber() + step;
  }
  return -1;
}

Routine PdfViewerVM::RenderMissingPages() {
  for (int page = NextMissingPage(); page >= 0; page = NextMissingPage()) {
    QImage image;
    Routine rendering = RenderPage(m_Document, page, image);
    co_await rendering;
    if (image.isNull()) co_return;  // out of memory
    if (IsNearView(page)) Pages.At(page)->SetImage(image);
  }
}

// The worker may outlive the viewer, so it writes to a shared image.
Routine PdfViewerVM::RenderPage(std::shared_ptr<PdfRenderer> document, int page, QImage& image) {
  auto const rendered = std::make_shared<QImage>();
  Routine rendering = m_Background.Finish([document, page, rendered] { *rendered = document->Render(page); });
  co_await rendering;
  image = *rendered;
}

void ShowPdfInPopup(PopupStack& popups, FrameLoop& frames, ThreadHelper& background, QString const& path) {
  auto viewer = std::make_unique<PdfViewerVM>(frames, background);
  viewer->Open(path);
  popups.Show(std::move(viewer));
}

}  // namespace Kavrel::Orvo
