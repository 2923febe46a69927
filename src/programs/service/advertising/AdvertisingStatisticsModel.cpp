#include "programs/service/advertising/AdvertisingStatisticsModel.h"

#include "foundation/Log.h"

namespace Kavrel::Orvo::Service {
namespace {

void LogHandlerFailure(std::exception_ptr const& error) { Log::Exception("AdvertisingStatistics", error); }

}  // namespace

void AdvertisingStatisticsModel::OnEnter() {
  m_Routines.Start(StatisticsWorker());
  m_Run = std::make_shared<char>();
  // On the interface's thread.
  m_NewMessage = m_LEMessages.Subscribe([this, run = std::weak_ptr(m_Run)](MessagePtr const& message) {
    auto const* const discovered = message->As<PeripheralDiscoveredEvt>();
    if (!discovered) return;
    m_Frames.Queue([this, run, serial = discovered->Resource.SerialNumber] {
      if (!run.expired()) Count(serial);
    });
  });
}

void AdvertisingStatisticsModel::OnExit() {
  m_NewMessage.Reset();
  m_Run.reset();
  m_Routines.StopAll();
  m_Counts.clear();
}

void AdvertisingStatisticsModel::Count(std::int32_t serial) {
  bool const isNew = !m_Counts.contains(serial);
  ++m_Counts[serial];
  if (isNew) NewSerialFound.RaiseEach(LogHandlerFailure, serial);
}

double AdvertisingStatisticsModel::GetAdvertisingRate(std::int32_t serial) const {
  auto const found = m_Counts.find(serial);
  return found != m_Counts.end() ? found->second / RateInterval : 0;
}

Routine AdvertisingStatisticsModel::StatisticsWorker() {
  for (;;) {
    StatisticsUpdated.RaiseEach(LogHandlerFailure);
    for (auto& [serial, count] : m_Counts) count = 0;
    co_await Seconds(RateInterval);
  }
}

}  // namespace Kavrel::Orvo::Service
