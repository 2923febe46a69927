#pragma once

#include <QTemporaryDir>

#include "devices/bus/catalogue/DetectorTypes.h"
#include "devices/bus/messages/PropertyNames.h"
#include "devices/services/detectors/DeviceUtils.h"
#include "devices/services/functions/Inclinometer.h"
#include "devices/services/functions/Psd.h"
#include "devices/services/tests/SentMessages.h"
#include "foundation/AssetsManager.h"
#include "gui/controls/devices/LiveDeviceSlotVM.h"
#include "testing/ScriptedHost.h"

namespace Kavrel::Orvo {

// Devices for live views, without a device side: the owner, a test or the gallery, sets their values.
class LiveDevices {
 public:
  LiveDevices() { Units.SetCurrentAngleSystem(AngleSystem::Medium); }

  // Puts a connected device into a slot.
  Detector& Select(UnitType type, LaserType laser = LaserType::PointDualAxis, std::int32_t serialNumber = 70001,
                   std::size_t slot = 0) {
    DetectorTypes const model = type == UnitType::Laser   ? DetectorTypes::OrvoKem
                                : type == UnitType::Level ? DetectorTypes::OrvoNuv
                                : type == UnitType::M     ? DetectorTypes::OrvoHol_M
                                                          : DetectorTypes::OrvoHol_S;
    List(serialNumber, type, model, laser);
    if (!Slot(slot).Select(serialNumber)) {
      throw std::invalid_argument("The slot " + Slot(slot).Specification.Name.toStdString() + " takes no " +
                                  EnumName(model).toStdString());
    }
    return dynamic_cast<Detector&>(*Slot(slot).Selected());
  }
  void List(std::int32_t serialNumber, UnitType type, DetectorTypes model, LaserType laser = LaserType::PointDualAxis,
            DetectorState state = DetectorState::Connected) {
    ListR reply(0, 0);
    reply.Resources = {{serialNumber,
                        {{Property::Type, type},
                         {Property::UnitName, EnumName(model).remove('_')},
                         {Property::EMTY, static_cast<std::int32_t>(model)},
                         {Property::LaserType, laser},
                         {Property::WarningThreshold, 0.1},
                         {Property::ConnectionState, static_cast<std::int32_t>(state)}}}};
    Manager.HandleListR(reply);
  }
  // The reply of a laser or a level when it is read. Its fine angles reach up to 2 mm/m.
  static void Answer(Detector& unit, std::vector<FunctionPropertyUpdate> control,
                     std::vector<FunctionDataUpdate> data = {}) {
    QByteArray functions;
    for (auto const function : {Node::Id, Tilt::Id, Inclinometer::Id}) functions.append(static_cast<char>(function));
    PropertyMap<std::uint8_t> const fine{{Setting::Max, 0.002}};
    FunctionReadResponse answer(0, 0);
    answer.Configuration = {
        {Node::Id,
         {{Node::Property::Functions, {{Setting::List, functions}}},
          {Node::Property::State},
          {Node::Property::Orientation}}},
        {Tilt::Id, {{Tilt::Property::TiltX, fine}, {Tilt::Property::TiltY, fine}, {Tilt::Property::TiltZ, fine}}},
        {Inclinometer::Id, {{Inclinometer::Property::IncXY}}}};
    answer.Control = std::move(control);
    answer.Data = std::move(data);
    unit.UpdateProperties(answer);
  }
  static FunctionPropertyUpdate Lying(DeviceDirection direction) {
    return {Node::Id, {{Node::Property::Orientation, {{Action::Direction, static_cast<std::int8_t>(direction)}}}}};
  }

  static void Measure(Detector& unit, double x, double y) {
    unit.UpdateProperties({{Property::Psd0X, x}, {Property::Psd0Y, y}});
  }
  // Bypasses the filters.
  static void SetPsd(Detector& unit, double x, double y) {
    if (!unit.HasFreshReading()) Measure(unit, NoValue, NoValue);
    unit.Function<Psd>()->UpdateData(
        {{Psd::Property::PsdX, FilteredPsdValues{x, x, x, x}}, {Psd::Property::PsdY, FilteredPsdValues{y, y, y, y}}});
    unit.DataUpdated(unit, {});
  }
  DeviceSlot& Slot(std::size_t index = 0) { return *Manager.Slots().at(index); }

  struct Storage : ILaserSettingsStorage {
    Orvo::LaserSettings Settings;
    Orvo::LaserSettings GetLaserSettings() const override { return Settings; }
    void SetLaserSettings(Orvo::LaserSettings const& settings) override {
      if (std::exchange(Settings, settings) != settings) LaserSettingsChanged();
    }
  };

  UnitAndResolutionHandler Units;
  ManualClock Time;
  FrameLoop Frames{Time};
  SentMessages Proxy{Frames};
  QTemporaryDir Folder;
  ConfigManager Configuration{Folder.path()};
  ScriptedHost Host;
  DeviceManager Manager{Proxy, Configuration, Host,
                        [this](Resource const& resource) { return DeviceUtils::CreateDevice(resource, Proxy, Units); }};
  Storage Stored;
  LaserSettingsService LaserSettings{Manager, Stored};
  Lexicon Texts{AssetsManager::Folder() + "/texts", "en-us"};
  PopupStack Popups{Texts, Frames};
  LiveDeviceServices const Services{Units, Popups, &LaserSettings};
};

}  // namespace Kavrel::Orvo
