#include "devices/demo/DemoInterface.h"

#include "devices/demo/SimulatedUnits.h"

namespace Kavrel::Orvo {

// How often the devices' links are checked.
static constexpr std::chrono::milliseconds StepTime(100);

DemoInterface::DemoInterface(InprocContext& context, DemoSettings& settings, TestSettings* testSettings)
    : InterfaceBase("DemoInterface", AppIdFactory::DEMO_INTERFACE_ID, context, "inproc://pair_demoInterface"),
      m_Settings(settings),
      m_Units(MakeSimulatedUnits(settings, testSettings)) {
  AddTimer(StepTime);
}

void DemoInterface::HandleMessage(MessagePtr const& message) {
  if (message->As<InterfaceAddedEv>()) {
    Log::Debug(Module(), u"Demo interface added.");
    for (auto const& unit : m_Units) Announce(*unit);
  } else if (auto const* connect = message->As<Connect>()) {
    OnConnect(message, *connect);
  }
}

void DemoInterface::OnTimeout(int) {
  AddTimer(StepTime);
  for (auto const& unit : m_Units) Follow(*unit, Context().SharedClock().Seconds());
}

void DemoInterface::Follow(ISimulatedDevice& unit, double now) {
  unit.IsOutOfReach = m_Settings.OutOfReach == -1 || m_Settings.OutOfReach == unit.Identity.SerialNumber;
  auto* const link = FindLink(unit);
  if (unit.IsOutOfReach) {
    double const since = m_LostSince.try_emplace(&unit, now).first->second;
    if (link && link->IsOnline() && now - since >= LossTime) Remove(*link);
    return;
  }
  if (m_LostSince.erase(&unit) && !link) Announce(unit);
  bool const isDue = std::ranges::any_of(m_OngoingConnects, [&](OngoingConnect const& connect) {
    return connect.Unit == &unit && now - connect.Since >= m_Settings.ConnectTime;
  });
  if (!isDue || link) return;
  Add(std::make_unique<DemoLink>(Context(), Format(u"inproc://pair_demoLink{0}", unit.Identity.SerialNumber), unit));
}

void DemoInterface::Announce(ISimulatedDevice const& unit) {
  auto const& [serial, type, laserType, emty, isTest] = unit.Identity;
  auto discovered = std::make_shared<PeripheralDiscoveredEvt>(ID(), 0);
  discovered->Resource = {serial,
                          {{Property::Path, QString::number(serial)},
                           {Property::Type, type},
                           {Property::LaserType, laserType},
                           {Property::IsDemoDetector, !isTest},
                           {Property::IsTestDetector, isTest},
                           {Property::PsdFixtureOffset, isTest ? 4.2 : 0.0},
                           {Property::WarningThreshold, 0.3},
                           {Property::UnitName, "Demo" + EnumName(type) + EnumName(laserType)},
                           {Property::EMTY, static_cast<std::int32_t>(emty)}}};
  PostMessage(std::move(discovered));
}

DemoLink* DemoInterface::FindLink(ISimulatedDevice const& unit) const {
  auto const link = std::ranges::find(Links(), &unit, [](auto const& l) { return &l->Unit(); });
  return link != Links().end() ? link->get() : nullptr;
}

void DemoInterface::OnConnect(MessagePtr const& message, Connect const& connect) {
  Log::Debug(Module(), u"Got connect on {0}", connect.Target);
  auto const isTarget = [&](auto const& unit) { return unit->Identity.SerialNumber == connect.Target; };
  auto const unit = std::ranges::find_if(m_Units, isTarget);
  if (unit == m_Units.end()) {
    return PostMessage(std::make_shared<Error>(connect, ErrorCode::ResourceUnavailable, "DemoInterface::Run"));
  }
  auto const* const link = FindLink(**unit);
  if (link && link->IsOnline()) return SendConnectR(connect, *link);
  double const now = Context().SharedClock().Seconds();
  m_OngoingConnects.push_back({message, unit->get(), now});
  Follow(**unit, now);
}

void DemoInterface::OnLinkStarted(DemoLink& link) {
  InterfaceBase::OnLinkStarted(link);
  std::erase_if(m_OngoingConnects, [&](OngoingConnect const& connect) {
    if (connect.Unit != &link.Unit()) return false;
    SendConnectR(*connect.Request, link);
    return true;
  });
}

void DemoInterface::SendConnectR(Message const& connect, DemoLink const& link) {
  auto const& unit = link.Unit().Identity;
  Log::Debug(Module(), u"Sending ConnectR for {0}", unit.SerialNumber);
  auto connected = std::make_shared<ConnectR>(connect.Id, connect.SequenceNumber);
  connected->LinkId = link.LinkId;
  connected->Resource = {unit.SerialNumber,
                         {{Property::IsDemoDetector, !unit.IsTest},
                          {Property::IsTestDetector, unit.IsTest},
                          {Property::Type, unit.Type},
                          {Property::LaserType, unit.LaserType}}};
  PostMessage(std::move(connected));
}

}  // namespace Kavrel::Orvo
