#pragma once

#include <QFile>
#include <QImage>
#include <stop_token>
#include <vector>

namespace Kavrel::Orvo {

enum class SearchDirection { Next = 1, Previous = -1 };

// One hit of a search. A hit that wraps has one result for each line.
struct SearchResult {
  int PageNumber = 0;          // from 0
  QRectF PositionRectangle{};  // in the pixels of the rendered page, from its upper left corner
};

// One open PDF document: renders its pages and searches its text. The file is not trusted, so Poppler's programs read
// it, with limits: a page that crashes its reader, or never ends, harms nothing else. The file stays open, so it may be
// removed or replaced. Usable on any thread, by one at a time; IsValid and Count may always be read.
class PdfRenderer {
 public:
  // A rendered page fits into this many pixels.
  static constexpr int Width = 1024, Height = 1447;
  // Larger documents are not valid.
  static constexpr int MaxPages = 10'000;
  static constexpr qint64 MaxFileSize = 256 << 20;
  // Seconds for a page; tests wait less.
  static inline int TimeLimit = 20;

  // Once `closing` is requested, a running program is ended, and pages are blank.
  explicit PdfRenderer(QString const& filePath, std::stop_token closing = {});
  // For a document that the application has just written. It knows the sizes of the pages, in points.
  PdfRenderer(QString const& filePath, std::vector<QSizeF> const& pages);

  bool IsValid() const { return Count() > 0; }
  int Count() const { return static_cast<int>(m_Sizes.size()); }
  // The page on white, with the search results marked. A damaged page is blank.
  QImage Render(int page) const;
  // How long the first page took, in nanoseconds; 0 until then.
  qint64 TicksToRender() const { return m_TicksToRender; }

  // Ignores letter case and white space, and marks whole words. An empty text clears the search. Throws XmlError when
  // the document's text can't be read.
  void Search(QString const& text);
  QString const& SearchString() const { return m_SearchString; }
  std::vector<SearchResult> const& SearchResults() const { return m_SearchResults; }
  // Wraps around at both ends.
  void GoToResult(SearchDirection direction);
  // Null until GoToResult has selected one.
  SearchResult const* GetSearchResult() const;

 private:
  QByteArray OutputOf(QString const& program, QStringList const& arguments) const;

  QFile m_File;
  std::stop_token m_Closing;
  mutable qint64 m_TicksToRender = 0;
  std::vector<QSize> m_Sizes;  // of the pages in pixels, before they are turned
  QString m_SearchString;
  std::vector<SearchResult> m_SearchResults;
  int m_SearchIndex = -1;
};

}  // namespace Kavrel::Orvo
