#include "gui/controls/pdf/PdfRenderer.h"

#include <QBuffer>
#include <QDir>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QPainter>
#include <QPdfBookmarkModel>
#include <QPdfDocument>

#include "platform/Files.h"

namespace Kavrel::Orvo {
namespace {

// The text layer sometimes has one rectangle for each character.
std::vector<QRectF> JoinIntoLines(QList<QPolygonF> const& bounds) {
  std::vector<QRectF> lines;
  for (QPolygonF const& polygon : bounds) {
    QRectF const box = polygon.boundingRect();
    if (!lines.empty() && box.top() < lines.back().bottom() && box.bottom() > lines.back().top())
      lines.back() |= box;
    else
      lines.push_back(box);
  }
  return lines;
}

}  // namespace

PdfRenderer::PdfRenderer(QString const& filePath) : m_Document(std::make_unique<QPdfDocument>()) {
  QFileInfo const file(filePath);
  if (!file.isFile() || file.size() > MaxFileSize) return;
  bool const isLoaded =
      m_Document->load(filePath) == QPdfDocument::Error::None && m_Document->status() == QPdfDocument::Status::Ready;
  if (isLoaded && m_Document->pageCount() <= MaxPages) m_Count = m_Document->pageCount();
  m_Document->moveToThread(nullptr);  // it needs no events, and another thread may destroy it
}

PdfRenderer::~PdfRenderer() = default;

QSize PdfRenderer::PixelSize(int page) const {
  QSizeF const points = m_Document->pagePointSize(page);
  if (points.isEmpty() || !std::isfinite(points.width() * points.height())) return {Width, Height};
  QSize const size = points.scaled(Width, Height, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
  // A4 differs from the frame by a pixel.
  return Width - size.width() <= 2 && Height - size.height() <= 2 ? QSize(Width, Height) : size;
}

QImage PdfRenderer::RenderOnWhite(int page, QSize size) const {
  QImage image(size, QImage::Format_RGB32);
  image.fill(Qt::white);
  QPainter(&image).drawImage(0, 0, m_Document->render(page, size));
  return image;
}

QImage PdfRenderer::Render(int page) const {
  if (page < 0 || page >= m_Count) return {};
  QElapsedTimer timer;
  timer.start();
  QImage image = RenderOnWhite(page, PixelSize(page));
  QPainter painter(&image);
  // Over the page: filled cells would hide marks below it.
  painter.setCompositionMode(QPainter::CompositionMode_Multiply);
  for (SearchResult const& result : m_SearchResults) {
    if (result.PageNumber == page) painter.fillRect(result.PositionRectangle, QColor::fromRgbF(1, 0.8f, 0.05f, 0.3f));
  }
  painter.end();
  if (m_TicksToRender == 0) m_TicksToRender = timer.nsecsElapsed();
  return image;
}

void PdfRenderer::SaveThumbnail(QString const& pdfFilePath,
                                std::function<void(QString const&)> const& saveCompleteCallback) {
  if (pdfFilePath.isEmpty()) throw std::invalid_argument("pdfFilePath");
  PdfRenderer const document(pdfFilePath);
  if (!document.IsValid()) return;
  QFileInfo const file(pdfFilePath);
  QString const path = file.dir().filePath(file.completeBaseName() + ".png");
  QBuffer png;
  if (!document.RenderOnWhite(0, {ThumbnailWidth, ThumbnailHeight}).save(&png, "PNG"))
    throw FileError(path, QStringLiteral("cannot be encoded"));
  WriteFileSafely(path, png.data());
  if (saveCompleteCallback) saveCompleteCallback(path);
}

void PdfRenderer::SetBookmarks(std::map<QString, int> const& ordinals) {
  m_BookmarkPageIndexes.clear();
  QPdfBookmarkModel bookmarks;
  bookmarks.setDocument(m_Document.get());
  std::vector<int> pages;
  auto const add = [&pages](QModelIndex const& bookmark) {
    pages.push_back(bookmark.data(static_cast<int>(QPdfBookmarkModel::Role::Page)).toInt());
  };
  for (int i = 0; i < bookmarks.rowCount(); ++i) {
    QModelIndex const top = bookmarks.index(i, 0);
    add(top);
    for (int child = 0; child < bookmarks.rowCount(top); ++child) add(bookmarks.index(child, 0, top));
  }
  for (auto const& [variable, ordinal] : ordinals) m_BookmarkPageIndexes[variable] = pages.at(ordinal);
}

int PdfRenderer::VariableToPageIndex(QString const& variable) const {
  auto const found = m_BookmarkPageIndexes.find(variable);
  return variable.isEmpty() || found == m_BookmarkPageIndexes.end() ? -1 : found->second;
}

void PdfRenderer::Search(QString const& text) {
  if (text.compare(m_SearchString, Qt::CaseInsensitive) == 0) return;
  m_SearchString = text;
  m_SearchResults.clear();
  m_SearchIndex = -1;
  QString const wanted = text.simplified().remove(' ');
  for (int page = 0; page < m_Count && !wanted.isEmpty(); ++page) SearchPage(page, wanted);
}

// QPdfSearchModel misses hits on dense pages, where the text layer has spaces of its own.
void PdfRenderer::SearchPage(int page, QString const& wanted) {
  QString const text = m_Document->getAllText(page).text();
  QString letters;
  std::vector<int> positions;  // of the letters in the text
  for (int i = 0; i < text.size(); ++i) {
    if (text[i].isSpace()) continue;
    letters += text[i];
    positions.push_back(i);
  }
  constexpr double Margin = 2;  // points
  double const scale = PixelSize(page).width() / m_Document->pagePointSize(page).width();
  for (qsizetype at = 0; (at = letters.indexOf(wanted, at, Qt::CaseInsensitive)) >= 0; at += wanted.size()) {
    int const first = positions[at], last = positions[at + wanted.size() - 1];
    for (QRectF const& line : JoinIntoLines(m_Document->getSelectionAtIndex(page, first, last - first + 1).bounds())) {
      QRectF const box = line.adjusted(-Margin, -Margin, Margin, Margin);
      m_SearchResults.push_back({page, QRectF(box.topLeft() * scale, box.size() * scale)});
    }
  }
}

void PdfRenderer::GoToResult(SearchDirection direction) {
  int const count = static_cast<int>(m_SearchResults.size());
  if (count == 0) return;
  if (m_SearchIndex < 0 && direction == SearchDirection::Previous) m_SearchIndex = 0;
  m_SearchIndex = (m_SearchIndex + static_cast<int>(direction) + count) % count;
}

SearchResult const* PdfRenderer::GetSearchResult() const {
  return m_SearchIndex < 0 ? nullptr : &m_SearchResults[m_SearchIndex];
}

}  // namespace Kavrel::Orvo
