#pragma once

#include "programs/framework/BaseDataModel.h"
#include "programs/framework/EarlierValues.h"
#include "programs/geometry/model/GeoSection.h"

namespace Kavrel::Orvo::GeoBase {

enum class GeoAppMode { Twist, BasicFlatness };

// A flatness or twist measurement: keeps the grid and its sections in step with the stored part.
class GeoBaseDataModel : public BaseDataModel {
  Q_OBJECT
  Q_PROPERTY(int NumberOfMeasurePoints READ NumberOfMeasurePoints NOTIFY NumberOfMeasurePointsChanged)

 public:
  static constexpr int Rows = 2, MaxColumns = 50;
  using ReferencePoints = std::array<GridPoint, 3>;

  // Loads the part of the open measurement, or adds a new one. Throws for a grid of an impossible size.
  GeoBaseDataModel(GeoAppMode mode, SessionManager& sessions);

  GeoAppMode const Mode;
  bool IsTwist() const { return Mode == GeoAppMode::Twist; }
  CartesianEntity Entity;

  int NumberOfMeasurePoints() const { return Rows * Entity.Columns(); }
  // Another count discards all readings and the reference points.
  void SetNumberOfMeasurePoints(int count);
  Q_SIGNAL void NumberOfMeasurePointsChanged();
  bool ShowInputFields() const { return m_Stored->ShowInputFields; }
  void SetShowInputFields(bool show) { Change(m_Stored->ShowInputFields, show); }
  Orvo::FoundationType FoundationType() const { return m_Stored->FoundationType; }
  void SetFoundationType(Orvo::FoundationType type) { Change(m_Stored->FoundationType, type); }

  // The spacings in mm: between the columns, then between the two rows. NaN is not entered, and 0 is stored as NaN.
  struct Spacing {
    QString Key;  // "A1-A2"
    double Value;
  };
  std::vector<Spacing> Spacings() const;
  void SetSpacing(int index, double value);
  // Twist does not need the distance between the rows: these three ignore it.
  bool AnyDistancesEntered() const { return EnteredSpacings() > 0; }
  bool AllDistancesEntered() const { return EnteredSpacings() == Entity.Columns() - (IsTwist() ? 1 : 0); }
  bool DistancesValid() const { return AllDistancesEntered() || !AnyDistancesEntered(); }

  std::vector<GeoSection> const& Sections() const { return m_Sections; }
  // Reads them from the stored part.
  void RestoreSections();
  // Flatness only: the laser was probably moved, and not all points were measured again.
  bool HasEarlierValues() const { return Orvo::HasEarlierValues(m_Sections.front().Points); }
  // NaN clears the point.
  void SetVValueForPoint(int section, int point, double value);
  Event<int, int, double> SectionMeasurementChanged;
  // Binds the section to that detector; false when it was bound to another one.
  bool CheckSectionDetector(std::int32_t serialNumber, int section);
  void SetSectionLaser(std::int32_t serialNumber, int section);

  // Updates the positions and heights of the points.
  void CalculateResult();

  // Empty unless three points of the grid are stored that span a plane.
  std::optional<ReferencePoints> StoredReferencePoints() const;
  void StoreReferencePoints(std::optional<ReferencePoints> const& points);
  FlatnessReferenceMode ReferenceModeInPart() const { return m_Part->ReferenceMode; }
  void SetReferenceModeInPart(FlatnessReferenceMode mode) { Change(m_Part->ReferenceMode, mode); }

  // The devices that were chosen. One that has measured a section is not removed.
  std::vector<std::int32_t> DetectorSerialNumbers() const;
  // Those that the values come from. Files of earlier versions do not name the S of a twist section: then all that were
  // chosen.
  std::vector<std::int32_t> MeasuringDetectors() const;
  std::set<int> ListOfDetectorSerials() const override;
  void AddDetector(std::int32_t serialNumber, LaserType type);
  void RemoveDetector(std::int32_t serialNumber);

  // The switches of ConfigurationKeys.h; a missing one is off.
  bool TryGetApplicationConfiguration(QString const& key) const;
  void TrySetApplicationConfiguration(QString const& key, bool value);
  Event<> ConfigurationChanged;

 private:
  void LoadPart();
  void CreateGrid();
  void SetSectionPart();
  void SetEntityPointDistances();
  int EnteredSpacings() const;

  std::shared_ptr<GeoBasePart> m_Part;
  std::shared_ptr<CartesianEntitySO> m_Stored;
  std::vector<GeoSection> m_Sections;
  // Those that a smaller number of points has left out. The others are up to date in the stored grid only.
  std::vector<double> m_XDeltas = std::vector<double>(MaxColumns, NAN);
};

}  // namespace Kavrel::Orvo::GeoBase
