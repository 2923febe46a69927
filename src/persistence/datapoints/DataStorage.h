#pragma once

#include "persistence/datapoints/DataPoint.h"
#include "persistence/datapoints/IndexedTextFile.h"
#include "persistence/session/Session.h"

namespace Kavrel::Orvo {

// The readings of a long recording, in a text file attached to the session: a line for each point, with the time, the
// tag and a column for each live property of each device in the part's list. No reading stays in memory. Lives on the
// main thread; file errors are thrown as FileError.
class DataStorage {
 public:
  using DetectorAdded = std::function<void(DetectorInfo const&)>;

  // Continues the session's file of that local path, such as "/values/data.csv", or creates one. The part must
  // outlive this object.
  DataStorage(DataStoragePart& part, Session& session, QString const& path);

  qsizetype Count() const { return m_File.Count(); }
  // A device that the part does not know yet gets its columns, and is passed to the callback.
  void AddPoint(DataPoint const& point, DetectorAdded const& onDetectorAdded = {});
  // Empty beyond the end and for a line that is not a reading.
  std::optional<DataPoint> GetPoint(qsizetype index) const;
  // All lines in one pass, in their order.
  void GetPoints(std::function<void(std::optional<DataPoint> const&)> const& take) const;
  // The lines from that one on, as long as `take` returns true.
  void GetPointsFrom(qsizetype first, std::function<bool(std::optional<DataPoint> const&)> const& take) const;

  void RemoveLast() { m_File.RemoveLast(); }
  void RemoveAllWithTag(QString const& tag);
  // Of the last points, which have the old tag.
  void ChangeLastTags(QString const& oldTag, QString const& newTag);
  // Rewrites all readings; a line that is not a reading stays as it is.
  void ChangeAll(std::function<void(DataPoint& point, qsizetype index)> const& change);
  void Clear() { m_File.ResetFile(); }
  // Deletes the file. The storage must not be used afterwards.
  void Cleanup() { m_File.EraseFile(); }

  // The form of a line. Files of all earlier versions have it.
  static QByteArray EncodePoint(DataPoint const& point, std::vector<DetectorInfo>& detectors,
                                DetectorAdded const& onDetectorAdded = {});
  static std::optional<DataPoint> DecodeLine(QByteArray const& line, std::vector<DetectorInfo> const& detectors);

 private:
  void RemoveUnlistedColumns();
  std::optional<qsizetype> FindAtEnd(QString const& tag) const;

  DataStoragePart& m_Part;
  IndexedTextFile m_File;
};

}  // namespace Kavrel::Orvo
