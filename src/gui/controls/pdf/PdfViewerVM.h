#pragma once

#include <QImage>
#include <stop_token>

#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"
#include "platform/Routine.h"

namespace Kavrel::Orvo {

class PdfRenderer;
class PopupStack;
class ThreadHelper;
struct SearchResult;

// One page of a document; without an image it is a placeholder.
class PdfPage : public VM {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(QImage, Image)

 public:
  bool IsPlaceholder() const { return m_Image.isNull(); }
};

// A PDF document as a vertical list of pages. Only the page in view and its two neighbours have an image; a worker
// thread renders them one after the other.
class PdfViewerVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Controls/PdfViewerPopup.qml")
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Pages READ GetPages CONSTANT)
  // The page at the top of the view, from 0.
  NOTIFIED_READONLY(int, CurrentPageNumber)
  // Of the file given to Open.
  NOTIFIED_READONLY(QString, FileName)
  NOTIFIED_READONLY(bool, HasFailed)

 public:
  PdfViewerVM(FrameLoop& frames, ThreadHelper& background) : m_Background(background), m_Routines(frames) {}
  ~PdfViewerVM() override { m_Closing.request_stop(); }

  ObjectListModel<PdfPage> Pages;

  // Loads the file in the background and shows it. Throws std::invalid_argument for an empty path.
  void Open(QString const& path);
  // Replaces the document, keeping the scroll position. Ends when the page in view is rendered; the old pages stay
  // until then. The caller must not use the renderer any more.
  Routine Show(std::shared_ptr<PdfRenderer> document);
  void ClearPages();

  // The view calls this when another page reaches its top.
  Q_INVOKABLE void ScrollToNewPage(int page);
  void ScrollToPage(int page) { Q_EMIT scrollRequested(page, 0); }
  void ScrollToResult(SearchResult const& result);
  // `offset` is the distance from the top of the page, as a fraction of its height.
  Q_SIGNAL void scrollRequested(int page, double offset);

 private:
  ObjectListModelBase* GetPages() { return &Pages; }
  Routine Load(QString path);
  Routine RenderMissingPages();
  Routine RenderPage(std::shared_ptr<PdfRenderer> document, int page, QImage& image);
  bool IsNearView(int page) const { return std::abs(page - CurrentPageNumber()) <= 1; }
  int NextMissingPage() const;

  ThreadHelper& m_Background;
  std::shared_ptr<PdfRenderer> m_Document;
  std::stop_source m_Closing;  // ends the work on a file given to Open, which would keep a thread busy
  int m_ScrollStep = 1;  // -1 after scrolling up
  Routines::Handle m_Rendering = 0;
  Routines m_Routines;
};

// Shows a PDF file in a popup.
void ShowPdfInPopup(PopupStack& popups, FrameLoop& frames, ThreadHelper& background, QString const& path);

}  // namespace Kavrel::Orvo
