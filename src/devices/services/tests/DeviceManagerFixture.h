#pragma once

#include <gmock/gmock.h>

#include <QTemporaryDir>

#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/devices/DeviceManager.h"
#include "devices/services/functions/FunctionFactory.h"
#include "devices/services/functions/Node.h"
#include "devices/services/functions/Operation.h"
#include "devices/services/functions/View.h"
#include "devices/services/tests/SentMessages.h"
#include "testing/ScriptedHost.h"

namespace Kavrel::Orvo {

// A device manager with the devices that the test lists.
class DeviceManagerFixture : public testing::Test {
 protected:
  struct SentControl {
    std::int32_t Unit;
    DeviceFunction Function;
    PropertyUpdate Update;
    std::function<void(bool)> Answer;

    int Value() const { return Update.Parameters.begin()->second.UnboxInt(); }
  };

  // Is configured at once, except for a level. A laser has the functions of a laser transmitter.
  class TestDetector : public Detector {
   public:
    TestDetector(Resource const& resource, std::vector<SentControl>& writes)
        : Detector(resource.SerialNumber, resource.UnitType()), m_Writes(writes) {
      if (Type() == UnitType::Laser) {
        AddFunction(DeviceFunction::Node, Node::Property::State);
        AddFunction(DeviceFunction::Operation, Operation::Property::Filter);
        AddFunction(DeviceFunction::View, View::Property::ViewId);
      }
      if (Type() != UnitType::Level) SetConfigured();
      UpdateProperties(resource.Properties);
    }
    void Write(DeviceFunction function, PropertyUpdate const& update, std::function<void(bool)> onDone) override {
      m_Writes.push_back({SerialNumber(), function, update, std::move(onDone)});
    }

   private:
    void AddFunction(DeviceFunction id, std::uint8_t property) {
      Detector::AddFunction(FunctionFactory::CreateFunction(this, id));
      Functions().back()->Enable({property});
    }

    std::vector<SentControl>& m_Writes;
  };

  // The bus lists one device.
  void List(std::int32_t serialNumber, DetectorTypes type, DetectorState state = DetectorState::Available,
            PropertyCollection properties = {}) {
    if (!properties.Contains(Property::Type)) properties.Set(Property::Type, UnitType::S);
    properties.Set(Property::EMTY, static_cast<std::int32_t>(type));
    properties.Set(Property::ConnectionState, static_cast<std::int32_t>(state));
    ListR reply(0, 0);
    reply.Resources = {{serialNumber, properties}};
    Manager.HandleListR(reply);
  }
  DeviceSlot& Slot(std::size_t index) { return *Manager.Slots().at(index); }

  ManualClock Time;
  FrameLoop Frames{Time};
  SentMessages Proxy{Frames};
  QTemporaryDir Folder;
  ConfigManager Configuration{Folder.path()};
  ScriptedHost Unit;
  std::vector<SentControl> Writes;
  DeviceManager Manager{Proxy, Configuration, Unit,
                        [this](Resource const& resource) { return std::make_unique<TestDetector>(resource, Writes); }};
};

}  // namespace Kavrel::Orvo
