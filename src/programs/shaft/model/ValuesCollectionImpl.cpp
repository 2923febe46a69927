/*
 * Keeps the reading pairs of a measurement in the document, in a data file, or in both, depending
 * on the storage level. Reads go through Values, which picks the source, and at level Full loads
 * the file once into a cached list. Changes go through List to that same source and are written to
 * the file in parallel, so the two must be kept in step. Adding, replacing and removing end with
 * CollectionChanged, while attaching or closing a file does not raise it.
 */
#include "programs/shaft/model/ValuesCollectionImpl.h"

#include "foundation/Log.h"
#include "persistence/datapoints/DataStorage.h"
#include "programs/shaft/model/ProgramsExtensions.h"

namespace Kavrel::Orvo::Shaft {

ValuesCollectionImpl::ValuesCollectionImpl(std::vector<DetectorValuePair>& measurementData, DataStoragePart* storage,
                                           Session& session)
    : m_MeasurementData(measurementData), m_Storage(storage), m_Session(session) {}

// Defined here because the header only declares DataStorage, and the unique_ptr needs the complete
// type to delete it.
ValuesCollectionImpl::~ValuesCollectionImpl() = default;

bool ValuesCollectionImpl::IsReadOnly() const { return m_IsDetached || m_Session.IsLocked; }

std::vector<DetectorValuePair> const& ValuesCollectionImpl::Values() const {
  if (m_Level != StorageLevel::Full) return m_MeasurementData;
  if (m_FileValues) return *m_FileValues;
  std::vector<DetectorValuePair> values;
  if (m_File) {
    m_File->GetPoints([&values](std::optional<DataPoint> const& point) {
      // A point that cannot be converted is logged and skipped, so one bad line does not hide the
      // others.
      try {
        if (auto pair = point ? DataPointToDetectorValuePair(*point) : std::nullopt) values.push_back(*pair);
      } catch (std::invalid_argument const& error) {
        Log::Exception(MODULE, error);
      }
    });
  }
  return m_FileValues.emplace(std::move(values));
}

std::vector<DetectorValuePair>& ValuesCollectionImpl::List() {
  // The cast is valid because both sources, the referenced vector and the mutable cache, are not
  // const themselves.
  return const_cast<std::vector<DetectorValuePair>&>(Values());
}

void ValuesCollectionImpl::Add(DetectorValuePair value, bool calculateNewResult) {
  Add(std::move(value), {}, calculateNewResult);
}

void ValuesCollectionImpl::Add(DetectorValuePair value, std::span<DetectorValuePair const> data,
                               bool calculateNewResult) {
  if (IsReadOnly()) return;
  Append(std::move(value), data);
  CollectionChanged(calculateNewResult);
}

void ValuesCollectionImpl::AddRange(std::span<DetectorValuePair const> values) {
  if (IsReadOnly()) return;
  for (DetectorValuePair const& value : values) Append(value, {});
  // One event for the whole range, so listeners do not react once per pair.
  CollectionChanged(true);
}

void ValuesCollectionImpl::ReplaceLast(DetectorValuePair value, bool calculateNewResult) {
  if (IsReadOnly() || Values().empty()) return;
  value.Index = List().back().Index;
  if (!value.TimeStamp) value.TimeStamp = QDateTime::currentDateTime();
  List().back() = std::move(value);
  CollectionChanged(calculateNewResult);
}

// The file is written first, so that a failed write adds nothing to the list.
void ValuesCollectionImpl::Append(DetectorValuePair value, std::span<DetectorValuePair const> data) {
  // Counts on from the last pair, not from the number of pairs: after 1, 2 and 5 comes 6.
  if (!value.Index) value.Index = (Last() ? Last()->Index.value_or(0) : 0) + 1;
  if (!value.TimeStamp) value.TimeStamp = QDateTime::currentDateTime();
  // Lines left by a run that ended before the document was stored belong to no value.
  if (Values().empty()) ClearFile();
  // The emptiness check above has already loaded the cache. If it were loaded after this write,
  // the new pair would be read from the file and then added a second time below.
  if (m_Level == StorageLevel::Full) Write(value);
  if (m_Level == StorageLevel::Underlying) {
    for (DetectorValuePair sample : data) {
      // The samples share the number of their filtered pair, so that RemoveIndex can remove them
      // together by that tag.
      sample.Index = value.Index;
      Write(sample);
    }
  }
  List().push_back(std::move(value));
}

void ValuesCollectionImpl::Write(DetectorValuePair const& pair) {
  m_File->AddPoint(DetectorValuePairToDataPoint(pair, m_Storage->Detectors));
}

// The columns follow the order of the detector list, and M must come first. So the list starts again with the file.
void ValuesCollectionImpl::ClearFile() {
  if (!m_File) return;
  if (m_File->Count() > 0) m_File->Clear();
  m_Storage->Detectors.clear();
}

void ValuesCollectionImpl::Clear() {
  if (IsReadOnly()) return;
  ClearFile();
  List().clear();
  // At level Full the line above empties only the cache, so the document's vector needs its own
  // call; at the other levels both are the same vector.
  m_MeasurementData.clear();
  CollectionChanged(true);
}

// For an empty collection this passes -1, which RemoveIndex never uses because it returns first.
void ValuesCollectionImpl::RemoveLast() { RemoveIndex(Count() - 1); }

void ValuesCollectionImpl::Remove(int index) {
  auto const found = std::ranges::find(Values(), std::optional(index), &DetectorValuePair::Index);
  if (found != Values().end()) return RemoveIndex(static_cast<int>(found - Values().begin()));
  Log::Warn(MODULE,
            u"Attempting to remove an element with bad index {0}. This likely means the measurement was done by a "
            u"version older than 2.0",
            index);
}

void ValuesCollectionImpl::RemoveIndex(int position) {
  if (IsReadOnly() || Values().empty()) return;
  // Copied before the pair is erased. A position out of range throws here, before the file or the
  // list changes.
  std::optional<int> const index = Values().at(position).Index;
  // The file comes first, so an error there leaves the list as it was.
  if (m_File && index) m_File->RemoveAllWithTag(QString::number(*index));
  List().erase(List().begin() + position);
  CollectionChanged(true);
}

void ValuesCollectionImpl::SetDataStorage(QString const& filePath, StorageLevel level) {
  // Needs a non-null `storage`. If opening throws, level and cache keep their old state.
  m_File = std::make_unique<DataStorage>(*m_Storage, m_Session, filePath);
  m_Level = level;
  // Drops pairs read from an earlier file, so that the next access reads the new one.
  m_FileValues.reset();
}

void ValuesCollectionImpl::ClearDataStorage() {
  m_File.reset();
  m_Level = StorageLevel::None;
  m_FileValues.reset();
  m_Storage->DataStorage.clear();
}

void ValuesCollectionImpl::Detach() {
  // The level and the cache stay, so pairs that were already read from the file can still be
  // shown.
  m_File.reset();
  m_IsDetached = true;
}

}  // namespace Kavrel::Orvo::Shaft
