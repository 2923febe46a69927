#include "persistence/datapoints/DataStorage.h"

#include <array>
#include <charconv>

#include "devices/bus/messages/PropertyNames.h"
#include "foundation/Log.h"

namespace Kavrel::Orvo {
namespace {

char constexpr CommaReplacementSymbol = 26;

// Times are stored in steps of 100 ns since the beginning of 1601.
qint64 constexpr TicksPerMillisecond = 10'000;
qint64 constexpr UnixEpoch = 11'644'473'600'000;             // ms
qint64 constexpr EndOfYear9999 = 2'650'467'743'999'999'999;  // ticks

QByteArray NumberText(double value) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
  std::array<char, 32> text;
  auto const end = std::to_chars(text.begin(), text.end(), value, std::chars_format::general, 15);
  return QByteArray(text.data(), end.ptr - text.data()).toUpper();
}

double ParseNumber(QByteArrayView text) {
  text = text.trimmed();
  if (text.startsWith('+')) text = text.sliced(1);
  double value = 0;
  auto const [end, error] = std::from_chars(text.begin(), text.end(), value);
  return error == std::errc() && end == text.end() ? value : NAN;
}

// In steps of 100 ns; -1 for a text that is no time. A spreadsheet writes times such as 1.33E+17.
qint64 ParseTime(QByteArrayView text) {
  bool isWhole = false;
  qint64 const time = text.trimmed().toLongLong(&isWhole);
  if (isWhole) return time;
  double const value = ParseNumber(text);
  return value >= 0 && value < static_cast<double>(EndOfYear9999) && value == std::trunc(value)
             ? static_cast<qint64>(value)
             : -1;
}

// Takes the text up to the next comma.
class Fields {
 public:
  explicit Fields(QByteArrayView line) : m_Rest(line) {}

  bool AtEnd() const { return m_AtEnd; }
  QByteArrayView Next() {
    qsizetype const comma = m_Rest.indexOf(',');
    m_AtEnd = comma < 0;
    QByteArrayView const field = m_AtEnd ? m_Rest : m_Rest.first(comma);
    m_Rest = m_AtEnd ? QByteArrayView() : m_Rest.sliced(comma + 1);
    return field;
  }

 private:
  QByteArrayView m_Rest;
  bool m_AtEnd = false;
};

FileRef AttachedFile(Session& session, QString const& path) {
  auto const file = session.GetAttachmentFileRef(path.startsWith('/') ? path : '/' + path);
  return file ? *file : session.LinkAttachment(path);
}

}  // namespace

QString DataPoint::Value() const {
  QString text;
  for (DataSample const& sample : Samples) {
    text += QString::number(sample.Detector.SerialNumber) + ":  ";
    for (auto const& [name, value] : sample.Data) {
      if (name == Property::Psd0Y || name == Property::Psd0X) text += QString::number(value, 'f', 2) + ",  ";
    }
  }
  return text;
}

DataStorage::DataStorage(DataStoragePart& part, Session& session, QString const& path)
    : m_Part(part), m_File(AttachedFile(session, path).PhysicalPath) {
  m_Part.DataStorage = AttachedFile(session, path).LocalPath;
}

QByteArray DataStorage::EncodePoint(DataPoint const& point, std::vector<DetectorInfo>& detectors,
                                    DetectorAdded const& onDetectorAdded) {
  qint64 const time = point.When.toMSecsSinceEpoch() + UnixEpoch;
  if (!point.When.isValid() || time < 0) throw std::out_of_range("a time before 1601 cannot be stored");
  for (DataSample const& sample : point.Samples) {
    if (std::ranges::find(detectors, sample.Detector) != detectors.end()) continue;
    detectors.push_back(sample.Detector);
    if (onDetectorAdded) onDetectorAdded(sample.Detector);
  }
  QByteArray line = QByteArray::number(time * TicksPerMillisecond) + ',';
  line += point.Tag.toUtf8().replace(',', CommaReplacementSymbol);
  for (DetectorInfo const& detector : detectors) {
    auto const sample = std::ranges::find(point.Samples, detector, &DataSample::Detector);
    for (QString const& name : detector.DynamicProperties) {
      line += ',';
      if (sample == point.Samples.end()) continue;
      auto const value = std::ranges::find(sample->Data, name, &std::pair<QString, double>::first);
      if (value != sample->Data.end()) line += NumberText(value->second);
    }
  }
  return line;
}

std::optional<DataPoint> DataStorage::DecodeLine(QByteArray const& line, std::vector<DetectorInfo> const& detectors) {
  // A spreadsheet may begin the file with a mark of its encoding, and end the lines in the Windows way.
  constexpr QByteArrayView ByteOrderMark = "\xEF\xBB\xBF";
  QByteArrayView const text = QByteArrayView(line).chopped(line.endsWith('\r'));
  Fields fields(text.startsWith(ByteOrderMark) ? text.sliced(ByteOrderMark.size()) : text);
  qint64 const time = ParseTime(fields.Next());
  if (time < 0 || time > EndOfYear9999 || fields.AtEnd()) return {};
  DataPoint point{QDateTime::fromMSecsSinceEpoch(time / TicksPerMillisecond - UnixEpoch, Qt::UTC), {}, {}};
  point.Tag = QString::fromUtf8(fields.Next()).replace(CommaReplacementSymbol, ',');
  if (fields.AtEnd()) return {};
  for (DetectorInfo const& detector : detectors) {
    DataSample sample;
    for (QString const& name : detector.DynamicProperties) {
      if (fields.AtEnd()) break;
      QByteArrayView const value = fields.Next();
      if (!value.isEmpty()) sample.Data.emplace_back(name, ParseNumber(value));
    }
    if (sample.Data.empty()) continue;
    sample.Detector = detector;
    point.Samples.push_back(std::move(sample));
  }
  return point;
}

void DataStorage::AddPoint(DataPoint const& point, DetectorAdded const& onDetectorAdded) {
  bool const hasNewDevice = std::ranges::any_of(point.Samples, [this](DataSample const& sample) {
    return std::ranges::find(m_Part.Detectors, sample.Detector) == m_Part.Detectors.end();
  });
  if (hasNewDevice && Count() > 0) RemoveUnlistedColumns();
  QByteArray const line = EncodePoint(point, m_Part.Detectors, onDetectorAdded);
  Log::Trace("DataStorage", u"The encoded line: {0}", line.constData());
  m_File.Append(line);
}

// The application may have ended after it wrote a line, and before it stored the list of devices. Without this, the
// next new device would take over the values of the one that is not listed.
void DataStorage::RemoveUnlistedColumns() {
  qsizetype count = 2;  // the time and the tag
  for (DetectorInfo const& detector : m_Part.Detectors) count += detector.DynamicProperties.size();
  bool areThereMore = false;
  m_File.ReadAllLines([&](QByteArray const& line) { areThereMore |= line.count(',') >= count; });
  if (!areThereMore) return;
  m_File.Rewrite([count](QByteArray const& line) { return std::optional(line.split(',').mid(0, count).join(',')); });
}

std::optional<DataPoint> DataStorage::GetPoint(qsizetype index) const {
  if (index < 0 || index >= Count()) return {};
  return DecodeLine(m_File.Item(index), m_Part.Detectors);
}

void DataStorage::GetPoints(std::function<void(std::optional<DataPoint> const&)> const& take) const {
  m_File.ReadAllLines([&](QByteArray const& line) { take(DecodeLine(line, m_Part.Detectors)); });
}

void DataStorage::GetPointsFrom(qsizetype first,
                                std::function<bool(std::optional<DataPoint> const&)> const& take) const {
  m_File.ReadLinesFrom(first, [&](QByteArray const& line) { return take(DecodeLine(line, m_Part.Detectors)); });
}

// The first line with the tag, or the count of lines without one. Empty when lines with another tag follow.
std::optional<qsizetype> DataStorage::FindAtEnd(QString const& tag) const {
  qsizetype line = 0;
  std::optional<qsizetype> first;
  bool isFollowed = false;
  m_File.ReadAllLines([&](QByteArray const& text) {
    auto const point = DecodeLine(text, {});
    bool const isFound = point && point->Tag == tag;
    if (isFound && !first) first = line;
    isFollowed |= first && !isFound;
    ++line;
  });
  return isFollowed ? std::nullopt : std::optional(first.value_or(line));
}

void DataStorage::ChangeLastTags(QString const& oldTag, QString const& newTag) {
  qsizetype const first = FindAtEnd(oldTag).value_or(Count());
  if (first == Count()) return;
  QByteArray lines;
  GetPointsFrom(first, [&](std::optional<DataPoint> point) {
    point->Tag = newTag;
    lines += EncodePoint(*point, m_Part.Detectors) + '\n';
    return true;
  });
  m_File.ReplaceEnd(first, lines);
}

void DataStorage::RemoveAllWithTag(QString const& tag) {
  if (auto const first = FindAtEnd(tag)) return m_File.ReplaceEnd(*first, {});
  m_File.Rewrite([&](QByteArray const& line) {
    auto const point = DecodeLine(line, {});
    return point && point->Tag != tag ? std::optional(line) : std::nullopt;
  });
}

void DataStorage::ChangeAll(std::function<void(DataPoint& point, qsizetype index)> const& change) {
  m_File.Rewrite([&, index = qsizetype(0)](QByteArray const& line) mutable {
    auto point = DecodeLine(line, m_Part.Detectors);
    if (point) change(*point, index);
    ++index;
    return std::optional(point ? EncodePoint(*point, m_Part.Detectors) : line);
  });
}

}  // namespace Kavrel::Orvo
