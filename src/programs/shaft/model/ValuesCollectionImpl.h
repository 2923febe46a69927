#pragma once

#include <memory>
#include <span>

#include "persistence/document/DetectorValuePair.h"

namespace Kavrel::Orvo {
class DataStorage;
struct DataStoragePart;
class Session;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

enum class StorageLevel {
  None,        // the pairs are in the document
  Underlying,  // the pairs are in the document, their raw samples in a data file
  Full,        // the pairs are in a data file
};

// The reading pairs of one measurement. Every change is applied to the document and to the data file. Nothing changes
// while the session is locked. File errors are thrown as FileError. A change invalidates references to the pairs.
class ValuesCollectionImpl {
 public:
  static constexpr char const* MODULE = "ValuesCollection";

  // `storage` is null for a collection that never has a data file. All three must outlive this object.
  ValuesCollectionImpl(std::vector<DetectorValuePair>& measurementData, DataStoragePart* storage, Session& session);
  ~ValuesCollectionImpl();

  // The argument is CalculateNewResult: false while a sweep is still adding pairs.
  Event<bool> CollectionChanged;
  void FireCollectionChanged(bool calculateNewResult = true) { CollectionChanged(calculateNewResult); }

  std::vector<DetectorValuePair> const& Values() const;
  auto begin() const { return Values().begin(); }
  auto end() const { return Values().end(); }
  int Count() const { return static_cast<int>(Values().size()); }
  // Null when empty.
  DetectorValuePair const* First() const { return Values().empty() ? nullptr : &Values().front(); }
  DetectorValuePair const* Last() const { return Values().empty() ? nullptr : &Values().back(); }

  // A pair without Index gets the next number, from 1; one without TimeStamp gets the current time.
  void Add(DetectorValuePair value, bool calculateNewResult);
  // A filtered pair with its raw samples.
  void Add(DetectorValuePair value, std::span<DetectorValuePair const> data, bool calculateNewResult);
  void AddRange(std::span<DetectorValuePair const> values);
  // For a collection without a data file. The pair keeps the number of the one that it replaces.
  void ReplaceLast(DetectorValuePair value, bool calculateNewResult);
  void Clear();
  void RemoveLast();
  // By the pair's Index, the number that the user sees.
  void Remove(int index);
  // By position.
  void RemoveIndex(int position);

  // Opens the session's attachment of that name, or creates it.
  void SetDataStorage(QString const& filePath, StorageLevel level);
  void ClearDataStorage();
  // For a measurement that was removed: closes the data file and refuses all further changes.
  void Detach();

 private:
  bool IsReadOnly() const;
  std::vector<DetectorValuePair>& List();
  void Append(DetectorValuePair value, std::span<DetectorValuePair const> data);
  void Write(DetectorValuePair const& pair);
  void ClearFile();

  std::vector<DetectorValuePair>& m_MeasurementData;
  DataStoragePart* m_Storage;
  Session& m_Session;
  StorageLevel m_Level = StorageLevel::None;
  std::unique_ptr<DataStorage> m_File;
  mutable std::optional<std::vector<DetectorValuePair>> m_FileValues;  // level Full; read on first use
  bool m_IsDetached = false;
};

}  // namespace Kavrel::Orvo::Shaft
