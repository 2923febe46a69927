#include "gui/controls/pdf/PdfRenderer.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/resource.h>
#include <unistd.h>

#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QPainter>
#include <QProcess>
#include <QRegularExpression>
#include <QXmlStreamReader>

#include "foundation/Log.h"
#include "platform/xml/XmlElement.h"

namespace Kavrel::Orvo {
namespace {

constexpr rlim_t MemoryLimit = 1 << 30;    // bytes
constexpr qsizetype MaxOutput = 32 << 20;  // bytes

// The file, for the programs that read it.
QString const Input = QStringLiteral("/dev/stdin");

// Runs in the new process, before its program.
void PrepareProcess() {
  fcntl(STDOUT_FILENO, F_SETPIPE_SZ, 1 << 20);  // a page is 4 MB
  auto const limit = [](auto resource, rlim_t value) {
    rlimit const both{value, value};
    setrlimit(resource, &both);
  };
  limit(RLIMIT_CPU, PdfRenderer::TimeLimit);
  limit(RLIMIT_AS, MemoryLimit);
  limit(RLIMIT_FSIZE, 0);
  signal(SIGXFSZ, SIG_IGN);  // it may fail to write a font cache, and goes on without
}

QSize PixelSize(QSizeF const& points) {
  constexpr int Width = PdfRenderer::Width, Height = PdfRenderer::Height;
  if (points.isEmpty() || !std::isfinite(points.width() * points.height())) return {Width, Height};
  QSize const size = points.scaled(Width, Height, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
  // A4 differs from the frame by a pixel.
  return Width - size.width() <= 2 && Height - size.height() <= 2 ? QSize(Width, Height) : size;
}

struct Word {
  QString Text;
  QRectF Box;  // in pixels
};

// One box for each line of the words.
std::vector<QRectF> JoinIntoLines(std::vector<Word>::const_iterator first, std::vector<Word>::const_iterator last) {
  std::vector<QRectF> lines;
  for (; first <= last; ++first) {
    QRectF const& box = first->Box;
    if (!lines.empty() && box.top() < lines.back().bottom() && box.bottom() > lines.back().top())
      lines.back() |= box;
    else
      lines.push_back(box);
  }
  return lines;
}

void FindOnPage(int page, std::vector<Word> const& words, QString const& wanted, std::vector<SearchResult>& results) {
  QString letters;
  std::vector<std::ptrdiff_t> wordOf;  // of each letter
  for (Word const& word : words) {
    letters += word.Text;
    wordOf.resize(static_cast<std::size_t>(letters.size()), &word - words.data());
  }
  for (qsizetype at = 0; (at = letters.indexOf(wanted, at, Qt::CaseInsensitive)) >= 0; at += wanted.size()) {
    for (QRectF const& line :
         JoinIntoLines(words.begin() + wordOf[at], words.begin() + wordOf[at + wanted.size() - 1])) {
      results.push_back({page, line});
    }
  }
}

}  // namespace

PdfRenderer::PdfRenderer(QString const& filePath, std::stop_token closing)
    : m_File(filePath), m_Closing(std::move(closing)) {
  // A device file could keep the application waiting when it is opened.
  if (!QFileInfo(filePath).isFile() || !m_File.open(QIODevice::ReadOnly) || m_File.size() > MaxFileSize) return;
  static QRegularExpression const pattern("^Page +\\d+ size: +(\\S+) x (\\S+) pts.*\nPage +\\d+ rot: +(\\d+)$",
                                          QRegularExpression::MultilineOption);
  QString const pages = QString::fromUtf8(OutputOf("pdfinfo", {"-f", "1", "-l", QString::number(MaxPages + 1), Input}));
  for (auto const& match : pattern.globalMatch(pages)) {
    QSizeF const points(match.captured(1).toDouble(), match.captured(2).toDouble());
    bool const isOnItsSide = match.captured(3).toInt() % 180 != 0;
    m_Sizes.push_back(isOnItsSide ? PixelSize(points.transposed()).transposed() : PixelSize(points));
  }
  if (Count() > MaxPages) m_Sizes.clear();
}

PdfRenderer::PdfRenderer(QString const& filePath, std::vector<QSizeF> const& pages) : m_File(filePath) {
  if (m_File.open(QIODevice::ReadOnly)) std::ranges::transform(pages, std::back_inserter(m_Sizes), PixelSize);
}

// The program's standard input is the open file, whatever has become of its name.
QByteArray PdfRenderer::OutputOf(QString const& program, QStringList const& arguments) const {
  QProcess process;
  process.setStandardInputFile("/proc/self/fd/" + QString::number(m_File.handle()));
  process.setStandardErrorFile(QProcess::nullDevice());
  process.setChildProcessModifier(PrepareProcess);
  process.start(program, arguments);
  QByteArray output;
  QDeadlineTimer const end(TimeLimit * 1000);
  while (output.size() <= MaxOutput && !end.hasExpired() && !m_Closing.stop_requested()) {
    constexpr int Patience = 50;  // milliseconds
    if (process.waitForReadyRead(Patience))
      output += process.readAllStandardOutput();
    else if (process.state() == QProcess::NotRunning)
      break;
  }
  process.kill();  // if it still runs
  process.waitForFinished();
  if (process.error() == QProcess::FailedToStart) {
    Log::Error("PdfRenderer", u"{0} cannot be started: {1}", program, process.errorString());
  }
  return output + process.readAllStandardOutput();
}

QImage PdfRenderer::Render(int page) const {
  if (page < 0 || page >= Count()) return {};
  QElapsedTimer time;
  time.start();
  QSize const size = m_Sizes[page];
  QString const number = QString::number(page + 1);
  QImage image;
  image.loadFromData(
      OutputOf("pdftoppm", {"-f", number, "-l", number, "-cropbox", "-scale-to-x", QString::number(size.width()),
                            "-scale-to-y", QString::number(size.height()), Input}),
      "PPM");
  if (image.isNull()) {
    image = QImage(Width, Height, QImage::Format_RGB32);
    image.fill(Qt::white);
  }
  QPainter painter(&image);
  // Over the page: filled cells would hide marks below it.
  painter.setCompositionMode(QPainter::CompositionMode_Multiply);
  for (SearchResult const& result : m_SearchResults) {
    if (result.PageNumber == page) painter.fillRect(result.PositionRectangle, QColor::fromRgbF(1, 0.8f, 0.05f, 0.3f));
  }
  if (m_TicksToRender == 0) m_TicksToRender = time.nsecsElapsed();
  return image;
}

void PdfRenderer::Search(QString const& text) {
  if (text.compare(m_SearchString, Qt::CaseInsensitive) == 0) return;
  m_SearchString = text;
  m_SearchResults.clear();
  m_SearchIndex = -1;
  QString const wanted = text.simplified().remove(' ');
  if (wanted.isEmpty()) return;
  // The first tag follows a document type.
  QByteArray const output = OutputOf("pdftotext", {"-bbox", "-cropbox", Input, "-"});
  QXmlStreamReader xml = ReadXml(output.mid(output.indexOf("<html")));
  auto const number = [&xml](char const* name) { return xml.attributes().value(name).toDouble(); };
  constexpr double Margin = 2;  // points
  int page = -1;
  double scale = 1;  // pixels per point
  std::vector<Word> words;
  while (!xml.atEnd()) {
    xml.readNext();
    if (xml.isStartElement() && xml.name() == u"page" && ++page < Count()) {
      scale = m_Sizes[page].width() / number("width");
    } else if (xml.isStartElement() && xml.name() == u"word") {
      QPointF const topLeft(number("xMin") - Margin, number("yMin") - Margin);
      QPointF const bottomRight(number("xMax") + Margin, number("yMax") + Margin);
      words.push_back({xml.readElementText(), QRectF(topLeft * scale, bottomRight * scale)});
    } else if (xml.isEndElement() && xml.name() == u"page") {
      FindOnPage(page, std::exchange(words, {}), wanted, m_SearchResults);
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
