#include "devices/demo/DemoInterface.h"

#include "devices/demo/SimulatedUnits.h"

namespace Kavrel::Orvo {

DemoInterface::DemoInterface(InprocContext& context, DemoSettings& settings, TestSettings* testSettings)
    : InterfaceBase("DemoInterface", AppIdFactory::DEMO_INTERFACE_ID, context, "inproc://pair_demoInterface"),
      m_Units(MakeSimulatedUnits(settings, testSettings)) {}

void DemoInterface::HandleMessage(MessagePtr const& message) {
  if (message->As<InterfaceAddedEv>()) {
    Log::Debug(Module(), u"Demo interface added.");
    for (auto const& unit : m_Units) Announce(*unit);
  } else if (auto const* connect = message->As<Connect>()) {
    OnConnect(message, *connect);
  }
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

void DemoInterface::OnConnect(MessagePtr const& message, Connect const& connect) {
  Log::Debug(Module(), u"Got connect on {0}", connect.Target);
  auto const isTarget = [&](auto const& unit) { return unit->Identity.SerialNumber == connect.Target; };
  auto const unit = std::ranges::find_if(m_Units, isTarget);
  if (unit == m_Units.end()) {
    return PostMessage(std::make_shared<Error>(connect, ErrorCode::ResourceUnavailable, "DemoInterface::Run"));
  }
  auto const link = std::ranges::find(Links(), unit->get(), [](auto const& l) { return &l->Unit(); });
  if (link != Links().end() && (*link)->IsOnline()) return SendConnectR(connect, **link);
  m_OngoingConnects.push_back(message);
  if (link == Links().end()) {
    auto const address = Format(u"inproc://pair_demoLink{0}", unit - m_Units.begin());
    Add(std::make_unique<DemoLink>(Context(), address, **unit));
  }
}

void DemoInterface::OnLinkStarted(DemoLink& link) {
  InterfaceBase::OnLinkStarted(link);
  std::erase_if(m_OngoingConnects, [&](MessagePtr const& connect) {
    if (connect->As<Connect>()->Target != link.Unit().Identity.SerialNumber) return false;
    SendConnectR(*connect, link);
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
