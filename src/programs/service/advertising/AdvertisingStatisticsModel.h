#pragma once

#include <map>

#include "devices/bus/messages/Message.h"
#include "devices/links/SharedEvent.h"
#include "platform/Routine.h"

namespace Kavrel::Orvo::Service {

// Counts the Bluetooth LE advertisements of each device, from OnEnter to OnExit. Its events are raised on the main
// thread.
class AdvertisingStatisticsModel {
 public:
  static constexpr double RateInterval = 2;  // s

  AdvertisingStatisticsModel(FrameLoop& frames, SharedEvent<MessagePtr const&>& leMessages)
      : m_Frames(frames), m_LEMessages(leMessages), m_Routines(frames) {}

  void OnEnter();
  // Forgets all devices.
  void OnExit();
  // Advertisements a second; complete while StatisticsUpdated is raised.
  double GetAdvertisingRate(std::int32_t serial) const;

  Event<std::int32_t> NewSerialFound;
  // At the start, and at the end of each interval.
  Event<> StatisticsUpdated;

 private:
  Routine StatisticsWorker();
  void Count(std::int32_t serial);

  FrameLoop& m_Frames;
  SharedEvent<MessagePtr const&>& m_LEMessages;
  std::map<std::int32_t, int> m_Counts;  // of the present interval, for every known serial number
  std::shared_ptr<void> m_Run;           // advertisements that are still queued when it ends are dropped
  Subscription m_NewMessage;
  Routines m_Routines;
};

}  // namespace Kavrel::Orvo::Service
