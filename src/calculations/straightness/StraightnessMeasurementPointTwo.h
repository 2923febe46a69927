// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "calculations/straightness/StraightnessMeasurementPointBase.h"

namespace Kavrel::Orvo {

// A point from two-axis readings at 6 and 12 o'clock: half their difference is the laser's position.
class StraightnessMeasurementPointTwo : public StraightnessMeasurementPointBase,
                                        public IStraightnessMeasurementPointMulti {
 public:
  using StraightnessMeasurementPointBase::StraightnessMeasurementPointBase;

  StraightnessReading const& Record6() const { return m_Record6; }
  void SetRecord6(StraightnessReading reading);
  StraightnessReading const& Record12() const { return m_Record12; }
  void SetRecord12(StraightnessReading reading);

  bool HasValues() const override { return m_Record6 && m_Record12; }
  MultiPointLiveMode LiveMode() const override { return m_LiveMode; }
  void SetLiveAt3(StraightnessReading const&) override;
  void SetLiveAt6(StraightnessReading const& reading) override;
  void SetLiveAt9(StraightnessReading const&) override;
  void SetLiveAt12(StraightnessReading const& reading) override;
  StraightnessReading GetHorizontalLiveRecord() const override;
  StraightnessReading GetVerticalLiveRecord() const override { return m_LiveRecord; }
  void ClearLive() override;
  void ClearAll() override;

 private:
  void ReCalculatePosition();
  void MoveLive(StraightnessReading const& from, StraightnessReading const& reading, double sign);

  StraightnessReading m_Record6;
  StraightnessReading m_Record12;
  StraightnessReading m_LiveRecord;
  MultiPointLiveMode m_LiveMode = MultiPointLiveMode::NotLive;
  double m_LaserX = 0;
  double m_LaserY = 0;
};

}  // namespace Kavrel::Orvo
