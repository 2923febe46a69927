#pragma once

#include <QPointF>
#include <vector>

namespace Kavrel::Orvo {
class DeviceSlot;
class Psd;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Indexing {

// The zero offsets of the detector in a slot during a reversal, in mm. Each change is applied to the detector.
class DetectorOffsets {
 public:
  static constexpr char const* MODULE = "LaserIndexing";

  explicit DetectorOffsets(DeviceSlot const& slot) : m_Slot(slot) {}

  // The beam is on the detector. Zero and HalveOffset need that.
  bool DetectorHasValues() const;
  void Zero();
  void HalveOffset();
  // Takes back the latest Zero or HalveOffset.
  void PopOffset();
  void ResetOffset();
  // Sets the current offset again, on a detector that was connected again.
  void Apply() const;

 private:
  Psd* ConfiguredPsd() const;
  QPointF CurrentDetectorValues() const;  // without the offsets
  void Push(QPointF offset);

  DeviceSlot const& m_Slot;
  QPointF m_CurrentOffset;
  std::vector<QPointF> m_PreviousOffsets;
};

}  // namespace Kavrel::Orvo::Indexing
