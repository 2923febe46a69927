#pragma once

#include <QColor>
#include <QImage>
#include <functional>
#include <map>
#include <memory>
#include <vector>

class QPdfDocument;

namespace Kavrel::Orvo {

enum class SearchDirection { Next = 1, Previous = -1 };

// One hit of a search. A hit that wraps has one result for each line.
struct SearchResult {
  int PageNumber = 0;          // from 0
  QRectF PositionRectangle{};  // in the pixels of the rendered page, from its upper left corner
};

// One open PDF document: renders its pages and searches its text. The file is not trusted. Usable on any thread, by one
// at a time; IsValid and Count may always be read.
class PdfRenderer {
 public:
  // A rendered page fits into this many pixels.
  static constexpr int Width = 1024, Height = 1447;
  static constexpr int ThumbnailWidth = 380, ThumbnailHeight = 532;
  // Larger documents are not valid.
  static constexpr int MaxPages = 10'000;
  static constexpr qint64 MaxFileSize = 256 << 20;

  explicit PdfRenderer(QString const& filePath);
  ~PdfRenderer();

  bool IsValid() const { return m_Count > 0; }
  int Count() const { return m_Count; }
  // The page on white, with the search results marked. A damaged page is blank.
  QImage Render(int page) const;
  // Nanoseconds that the first Render took; 0 until then.
  qint64 TicksToRender() const { return m_TicksToRender; }
  // Writes the first page as a PNG file beside the document and passes its path to the callback. Does nothing for an
  // invalid document. Throws std::invalid_argument for an empty path, and FileError.
  static void SaveThumbnail(QString const& pdfFilePath,
                            std::function<void(QString const&)> const& saveCompleteCallback = {});

  // Names bookmarks by their ordinal: each top-level bookmark counts, followed by its direct children. Throws
  // std::out_of_range for an ordinal that the document lacks.
  void SetBookmarks(std::map<QString, int> const& ordinals);
  // -1 for an unknown name.
  int VariableToPageIndex(QString const& variable) const;

  // Ignores letter case and white space. An empty text clears the search.
  void Search(QString const& text);
  QString const& SearchString() const { return m_SearchString; }
  std::vector<SearchResult> const& SearchResults() const { return m_SearchResults; }
  // Wraps around at both ends.
  void GoToResult(SearchDirection direction);
  // Null until GoToResult has selected one.
  SearchResult const* GetSearchResult() const;

 private:
  QSize PixelSize(int page) const;
  QImage RenderOnWhite(int page, QSize size) const;
  void SearchPage(int page, QString const& wanted);

  std::unique_ptr<QPdfDocument> const m_Document;
  int m_Count = 0;
  QString m_SearchString;
  std::vector<SearchResult> m_SearchResults;
  int m_SearchIndex = -1;
  std::map<QString, int> m_BookmarkPageIndexes;
  mutable qint64 m_TicksToRender = 0;
};

}  // namespace Kavrel::Orvo
