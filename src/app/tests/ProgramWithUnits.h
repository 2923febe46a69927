#pragma once

#include "programs/framework/tests/ProgramFixture.h"
#include "testing/HallSignals.h"

namespace Kavrel::Orvo {

struct ReadingUnit {
  std::size_t Slot;
  UnitType Type;
  // Of its laser beam. Without a position it sends nothing.
  std::optional<double> Position = 0;
  HallSignals Hall{};
  std::int32_t Serial = 0;  // 0: that of the stored readings of a shaft
};

// A program on a page that needs units. They send a reading every 0.05 s.
template <class T>
class ProgramWithUnits : public RunningProgram<T> {
 public:
  ProgramWithUnits(ProgramType type, std::vector<ReadingUnit> units, void (*showPage)(T& program))
      : RunningProgram<T>(type), Units(std::move(units)) {
    for (auto const& unit : Units) {
      Link(unit, DetectorState::Connected);
      this->Slot(unit.Slot).Select(SerialNumber(unit));
    }
    showPage(*this->Program);
  }
  void TestBody() override {}
  using ProgramFixture::Over;
  using RunningProgram<T>::Program;

  void Link(ReadingUnit const& unit, DetectorState state) {
    using enum DetectorTypes;
    bool const isBelt = unit.Type == UnitType::Pulvo;
    this->List(SerialNumber(unit), unit.Type,
               isBelt                       ? Orvo_Pulvo
               : unit.Type == UnitType::Vib ? OrvoMek
               : unit.Type == UnitType::M   ? OrvoHol_M
                                            : OrvoHol_S,
               isBelt ? LaserType::Line : LaserType::PointDualAxis, state);
  }
  void Read(double seconds) {
    for (auto count = std::lround(seconds / 0.05); count > 0; --count) {
      for (auto& unit : Units) Send(unit);
      this->Run(0.05);
    }
  }

  static std::int32_t SerialNumber(ReadingUnit const& unit) {
    return unit.Serial != 0 ? unit.Serial : unit.Type == UnitType::M ? 104212 : 104211;
  }

  std::vector<ReadingUnit> Units;

 private:
  void Send(ReadingUnit& unit) {
    if (!unit.Position) return;
    double const time = this->Time.Seconds(), position = *unit.Position + unit.Hall.Spot(time);
    ReadR reply(0, 0);
    reply.Target = SerialNumber(unit);
    reply.Values = {{Property::IncXY, unit.Type == UnitType::Pulvo ? 90.0 : 0.0}};
    for (auto const& name : {Property::Psd0X, Property::Psd0Y, Property::Psd1Y, Property::Psd2Y})
      reply.Values.Set(name, position);
    unit.Hall.Send(time, [this, reply] { this->Manager.HandleReadR(reply); });
  }
};

}  // namespace Kavrel::Orvo
