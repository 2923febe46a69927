// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "persistence/datapoints/DataStorage.h"

namespace Kavrel::Orvo {

// A data-point file that notifies lists and graphs of its changes.
class VirtualPointCollection : public DataStorage {
 public:
  enum class Change { Add, Remove };

  VirtualPointCollection(DataStoragePart& part, Session& session, QString const& path,
                         DetectorAdded onDetectorAdded = {})
      : DataStorage(part, session, path), m_OnDetectorAdded(std::move(onDetectorAdded)) {}

  // With the point and the last index. Not raised for clearing or removing lines: the caller refreshes the views.
  Event<Change, DataPoint const&, qsizetype> CollectionChanged;

  void Add(DataPoint const& point) {
    AddPoint(point, m_OnDetectorAdded);
    CollectionChanged(Change::Add, point, Count() - 1);
  }
  // For a point that the program hides from now on; it stays in the file.
  void Remove(DataPoint const& point) { CollectionChanged(Change::Remove, point, Count() - 1); }

 private:
  DetectorAdded m_OnDetectorAdded;
};

}  // namespace Kavrel::Orvo
