// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "calculations/straightness/StraightnessMeasurementPointBase.h"

namespace Kavrel::Orvo {

// A point from one-axis readings at 3, 6, 9 and 12 o'clock: its position is half the difference of opposite ones.
class StraightnessMeasurementPointFour : public StraightnessMeasurementPointBase,
                                         public IStraightnessMeasurementPointMulti {
 public:
  using StraightnessMeasurementPointBase::StraightnessMeasurementPointBase;

  StraightnessReading const& Record3() const { return m_Record3; }
  // A null reading removes the record, and the horizontal raw value becomes 0 until both opposite
  // readings are there again.
  void SetRecord3(StraightnessReading reading) { SetRecord(m_Record3, std::move(reading)); }
  StraightnessReading const& Record6() const { return m_Record6; }
  void SetRecord6(StraightnessReading reading) { SetRecord(m_Record6, std::move(reading)); }
  StraightnessReading const& Record9() const { return m_Record9; }
  void SetRecord9(StraightnessReading reading) { SetRecord(m_Record9, std::move(reading)); }
  StraightnessReading const& Record12() const { return m_Record12; }
  void SetRecord12(StraightnessReading reading) { SetRecord(m_Record12, std::move(reading)); }

  // One reading cannot give a position, so both opposite ones are required. The base class asks
  // this too and returns a referenced value of 0 without them.
  bool HasHorizontalValues() const override { return m_Record3 && m_Record9; }
  bool HasVerticalValues() const override { return m_Record6 && m_Record12; }
  bool HasValues() const override { return HasHorizontalValues() && HasVerticalValues(); }

  MultiPointLiveMode LiveMode() const override;
  // The sign follows from how the reading enters the position. Horizontally 9 counts positive and
  // 3 negative, so a falling value at 3 raises the position and needs 1, while 9 needs -1.
  void SetLiveAt3(StraightnessReading const& reading) override { MoveHorizontal(m_Record3, reading, 1); }
  // Vertically 6 counts positive and 12 negative: a rise from 2 to 2.5 at 6 gives -1 * (2 - 2.5) =
  // 0.5 upwards in the raw value.
  void SetLiveAt6(StraightnessReading const& reading) override { MoveVertical(m_Record6, reading, -1); }
  void SetLiveAt9(StraightnessReading const& reading) override { MoveHorizontal(m_Record9, reading, -1); }
  void SetLiveAt12(StraightnessReading const& reading) override { MoveVertical(m_Record12, reading, 1); }
  // Null while no live reading has been accepted for this axis.
  StraightnessReading GetHorizontalLiveRecord() const override { return m_LiveHorizontal; }
  StraightnessReading GetVerticalLiveRecord() const override { return m_LiveVertical; }
  void ClearLive() override;
  void ClearAll() override;

 private:
  // The place must be one of the four record members, as it is overwritten through the reference.
  void SetRecord(StraightnessReading& place, StraightnessReading reading);
  void ReCalculateHorizontalPosition();
  void ReCalculateVerticalPosition();
  // The record in from may be null: it is read only after the check that the axis has both its
  // readings. Without them the live reading is ignored.
  void MoveHorizontal(StraightnessReading const& from, StraightnessReading const& reading, double sign);
  void MoveVertical(StraightnessReading const& from, StraightnessReading const& reading, double sign);

  // Null means not measured. Set records are also listed in m_MeasurementRecords, so changes go
  // through SetRecord to keep both in step.
  StraightnessReading m_Record3, m_Record6, m_Record9, m_Record12;
  // Kept out of m_MeasurementRecords; a non-null one marks its axis as live.
  StraightnessReading m_LiveHorizontal, m_LiveVertical;
};

}  // namespace Kavrel::Orvo
