#include "programs/indexing/laser/LaserWrites.h"

#include "foundation/Log.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo::Indexing {

void LaserWrites::Begin(std::function<void()> onAllAccepted) {
  m_Answers->OnAllAccepted = nullptr;
  m_Answers = std::make_shared<Answers>();
  m_Answers->OnAllAccepted = std::move(onAllAccepted);
}

void LaserWrites::SetOffsets(IDevice& laser, SpiritLevelDirection direction, AxisValues const& offsets) {
  LaserAxis const axis(laser, direction);
  QString const name = EnumName(direction);
  QString const plane = direction == SpiritLevelDirection::Z ? name : "Z" + name;
  Log::Debug(MODULE, u"Setting {0} Tilt offset to {1}", name, offsets.Tilt);
  Expect(axis.Tilt.SetIndexOffset(offsets.Tilt), "set tilt offset for " + plane);
  Log::Debug(MODULE, u"Setting {0} Inclinometer offset to {1}", name, offsets.Inclinometer);
  Expect(axis.Inclinometer.SetIndexOffset(offsets.Inclinometer), "set inclinometer offset for " + plane);
}

void LaserWrites::StoreCalibration(IDevice& laser, SpiritLevelDirection direction) {
  Log::Debug(MODULE, u"Storing {0} axis calibration", EnumName(direction));
  Expect(LaserAxis(laser, direction).Calibration.Activate(), "store the " + EnumName(direction) + " axis calibration");
}

void LaserWrites::Expect(ActionPropertyResult result, QString const& attempt) {
  auto const refuse = [answers = m_Answers, attempt] {
    Log::Warn(MODULE, u"Attempt to {0} failed", attempt);
    answers->IsRefused = true;
  };
  if (!result.IsPending()) return refuse();  // the laser lacks the property
  ++m_Answers->Pending;
  result.OnFailure(refuse).OnResponse([answers = m_Answers] {
    if (--answers->Pending == 0 && !answers->IsRefused && answers->OnAllAccepted) answers->OnAllAccepted();
  });
}

}  // namespace Kavrel::Orvo::Indexing
