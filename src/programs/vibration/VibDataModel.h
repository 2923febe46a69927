#pragma once

#include "persistence/document/VibPart.h"
#include "programs/framework/BaseDataModel.h"
#include "programs/framework/SimpleListVM.h"
#include "programs/vibration/VibMeasurementModel.h"

namespace Kavrel::Orvo::Vib {

// The readings, stored in the measurement's vibration part. Every new reading of the probe is appended.
class VibDataModel : public BaseDataModel, public ICollectionModel<VibDetectorValue> {
 public:
  // Adds an empty part to the open measurement when it has none.
  VibDataModel(SessionManager& sessions, VibMeasurementModel& measurementModel);

  // The oldest first.
  std::list<VibDetectorValue> const& DetectorValues() const { return m_Part->DetectorValues; }
  // Null without readings.
  VibDetectorValue const* LastDetectorValue() const;

  std::set<int> ListOfDetectorSerials() const override;
  QList<VibDetectorValue*> PointsCollection() const override;
  void DeletePoint(int index) override;
  QString GetComment(int index) const override;
  void SetComment(int index, QString const& comment) override;

 private:
  void Append(VibDetectorModel const& probe);

  std::shared_ptr<VibPart> m_Part;
  Subscription m_ReadingArrived;
};

}  // namespace Kavrel::Orvo::Vib
