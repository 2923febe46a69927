/*
 * Stands in for a real interface and its device in the bus manager's tests. Being added to the
 * manager makes it announce its one unit; a Connect creates a link, and the answer follows when
 * that link has started. From then on the link answers reads and writes itself, on the way that
 * real data would take.
 */
#pragma once

#include "devices/bus/messages/PropertyNames.h"
#include "devices/links/InterfaceBase.h"

namespace Kavrel::Orvo {

// A device that returns 1.5 for every property, accepts every write, and refuses to read "broken".
class ScriptedLink : public LinkBase {
 public:
  explicit ScriptedLink(InprocContext& context)
      : LinkBase("ScriptedLink", context, "inproc://scripted_link", ProtocolHint::Raw) {}

 private:
  void OnMessage(MessagePtr const& message) override {
    if (auto const* read = message->As<Read>()) {
      if (read->Properties.contains("broken")) {
        return SendToBus(std::make_shared<Error>(*read, ErrorCode::PropertiesUnknown, "broken"));
      }
      auto reply = std::make_shared<ReadR>(read->Id, read->SequenceNumber);
      // The id and number lead the answer back to its requester; the target names the unit it is
      // about.
      reply->Target = read->Target;
      for (auto const& name : read->Properties) reply->Values.Set(name, 1.5);
      SendToBus(std::move(reply));
    } else if (auto const* write = message->As<Write>()) {
      auto reply = std::make_shared<WriteR>(write->Id, write->SequenceNumber);
      reply->Target = write->Target;
      reply->Values = write->Values;
      SendToBus(std::move(reply));
    }
  }
};

// Finds the device 7 at the path "seven".
class ScriptedInterface : public InterfaceBase<ScriptedLink> {
 public:
  static constexpr std::int32_t SerialNumber = 7;

  explicit ScriptedInterface(InprocContext& context) : InterfaceBase("Scripted", 0xBABE, context) {}
  ~ScriptedInterface() override { ShutDown(); }

  // As a bus does when its device sends invalid data.
  void Fail() { Post(std::make_shared<ProtocolFailureEvt>(0)); }

 private:
  Resource Unit() const { return {SerialNumber, {{Property::Path, "seven"}}}; }

  void HandleMessage(MessagePtr const& message) override {
    if (message->As<InterfaceAddedEv>()) {
      auto discovered = std::make_shared<PeripheralDiscoveredEvt>(ID(), 0);
      discovered->Resource = Unit();
      PostMessage(std::move(discovered));
    } else if (message->As<Connect>()) {
      // Kept for OnLinkStarted, which needs its id and number. There is room for one request, so a
      // second Connect must wait for the first answer.
      m_Connect = message;
      Add(std::make_unique<ScriptedLink>(Context()));
    } else if (auto const* disconnect = message->As<Disconnect>()) {
      if (disconnect->Path == "seven") Remove(*Links().front());
      PostMessage(std::make_shared<DisconnectR>(disconnect->Id, disconnect->SequenceNumber));
    } else if (message->As<ProtocolFailureEvt>()) {
      // Fail posts its event with link id 0 because it runs on the test's thread. The real id is
      // filled in here, where the links are handled; a unit must be connected by then.
      PostMessage(std::make_shared<ProtocolFailureEvt>(Links().front()->LinkId));
    }
  }

  void OnLinkStarted(ScriptedLink& link) override {
    InterfaceBase::OnLinkStarted(link);
    // Answered only now, so that whoever gets the ConnectR can send requests to a running link.
    auto connected = std::make_shared<ConnectR>(m_Connect->Id, m_Connect->SequenceNumber);
    connected->Resource = Unit();
    connected->LinkId = link.LinkId;
    PostMessage(std::move(connected));
  }

  MessagePtr m_Connect;
};

}  // namespace Kavrel::Orvo
