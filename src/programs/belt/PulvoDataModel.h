#pragma once

#include "persistence/document/PulvoPart.h"
#include "programs/framework/BaseDataModel.h"

namespace Kavrel::Orvo::Pulvo {

// What the user enters for a belt drive, and its readings, stored in the measurement's belt part. Lengths are in mm;
// NaN means not entered. Nothing changes while the measurement is finished.
class PulvoDataModel : public BaseDataModel {
  Q_OBJECT
  Q_PROPERTY(double DistanceF1F2 READ DistanceF1F2 WRITE SetDistanceF1F2 NOTIFY DistanceF1F2Changed)

 public:
  static constexpr char const* MODULE = "Pulvo";
  static constexpr std::size_t MaxStoredToleranceRows = 100;
  static constexpr double MountingTime = 3;  // s

  // Adds an empty part to the open measurement when it has none.
  explicit PulvoDataModel(SessionManager& sessions);

  Orvo::DetectorOrientation DetectorOrientation() const { return m_Part->DetectorOrientation; }
  void SetDetectorOrientation(Orvo::DetectorOrientation value);
  // The movable sheave is left of the stationary one, seen from the side of the sheaves. Once there are readings, this
  // is the side of the last one.
  bool IsLeft() const;
  // The same for a reading at this inclination of the device, in degrees. Returns `otherwise` when that tells nothing,
  // because the device is tilted.
  bool IsLeftAt(double inclinometerXY, bool otherwise) const;
  bool IsAutoOriented() const;
  void EnableAutoOrientation();
  // While the side is automatic, takes that of a reading at this inclination.
  void FollowInclinometer(double inclinometerXY, bool otherwise);

  double DistanceF1F2() const { return m_Part->DistanceF1F2; }
  double SheaveWidthM() const { return m_Part->SheaveWidthM; }
  double SheaveWidthS() const { return m_Part->SheaveWidthS; }
  double SheaveDiameterM() const { return m_Part->SheaveDiameterM; }
  double SheaveDiameterS() const { return m_Part->SheaveDiameterS; }
  double RPM() const { return m_Part->RPM; }
  void SetDistanceF1F2(double value) { Set(m_Part->DistanceF1F2, value, "DistanceF1F2"); }
  void SetSheaveWidthM(double value) { Change(m_Part->SheaveWidthM, value); }
  void SetSheaveWidthS(double value) { Change(m_Part->SheaveWidthS, value); }
  void SetSheaveDiameterM(double value) { Change(m_Part->SheaveDiameterM, value); }
  void SetSheaveDiameterS(double value) { Change(m_Part->SheaveDiameterS, value); }
  void SetRPM(double value) { Change(m_Part->RPM, value); }

  // The three changes below raise "Tolerances".
  PulvoToleranceManager const& Tolerances() const { return m_Tolerances; }
  void SetTolerancesEnabled(bool isEnabled);
  // Keeps the old table and level when there is no table of that name.
  void SetTolerance(int level, QString const& tableName);
  // A table with this one angle, which becomes the current one.
  void AddCustomTolerance(double angle);
  // The limit of the current row in radians; NaN while tolerances are off.
  double ToleranceAngle() const;

  // The oldest first: that one is as found, before anything was moved.
  std::vector<PulvoDetectorValue> const& DetectorValues() const { return m_Part->DetectorValues; }
  // Adds steady readings; `now` is the time of the frames. Keeps one record for each device and visit of the
  // measurement page, which follows them. The very first record also follows them at first, for the MountingTime: until
  // then the user may still be mounting the device. The first reading of a real device removes those of simulated ones.
  void AddReadings(std::vector<PulvoDetectorValue> const& readings, double now);
  // The next reading starts a new record.
  bool FirstDetectorValueInMeasurementState = false;
  // The drive was finished: the user must agree before its result changes.
  bool AsksBeforeReading() const { return m_Part->AsksBeforeReading && !IsLocked(); }
  std::set<int> ListOfDetectorSerials() const override;
  void AllowReadings() { Change(m_Part->AsksBeforeReading, false); }

  Q_SIGNAL void DistanceF1F2Changed();

 private:
  bool HasProperty(QLatin1StringView name) const override;
  template <class T>
  void Set(T& field, T value, char const* name) {
    if (Change(field, value)) NotifyPropertyChanged(name);
  }
  void LoadTolerances();
  void ChangeTolerances(std::function<void()> const& apply);

  std::shared_ptr<PulvoPart> m_Part;
  PulvoToleranceManager m_Tolerances;
  double m_EndOfMounting = 0;
};

}  // namespace Kavrel::Orvo::Pulvo
