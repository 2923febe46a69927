#pragma once

#include "devices/bus/tests/ScriptedDudororUnit.h"

namespace Kavrel::Orvo::Dudoror {

// A level that measures a slope and three angles, or a laser, which has three slopes.
struct ScriptedLevel : ScriptedDudororUnit {
  double Slope = 0;  // 0.001 is 1 mm/m; a laser's others are a half and a third of it
  std::uint8_t Battery = 87;

  explicit ScriptedLevel(bool isLaser = false) {
    Answers = Functions;
    if (!isLaser) return;
    for (auto const& [request, answer] : LaserFunctions) Answers[request] = answer;
  }

  std::vector<DataPackage> Write(DataPackage const& package) {
    auto answer = ScriptedDudororUnit::Write(package);
    if (!Requests.empty() && Requests.last() == "config R 00 00") m_Told.clear();  // a new connection begins
    return answer;
  }
  // It keeps the reports that are switched on until then.
  void SwitchOff() { Reports.clear(); }

  // What it reports by itself, 20 times a second.
  std::vector<DataPackage> Measure() {
    std::map<std::pair<int, int>, QByteArray> values;
    for (auto const& [function, property] : Reports) {
      QByteArray value(1, static_cast<char>(property));
      bool const isBattery = function == 3;
      Append(value, std::uint8_t{static_cast<std::uint8_t>(isBattery ? 6 : 7)});
      if (isBattery)
        Append(value, std::int32_t{Battery});
      else
        Append(value, static_cast<float>(function != 5 ? 0 : property == 5 ? 22 : Slope / (property - 1)));
      values[{function, property}] = value;
    }
    std::vector<DataPackage> packages;
    auto const report = [&](QByteArray const& payload) {
      for (auto const& package : Report(payload.toHex())) packages.push_back(package);
    };
    QByteArray together(1, 1);
    for (auto const& [id, value] : values) {
      if (Manners.Has(Manner::TellsOnlyChanges) && std::exchange(m_Told[id], value) == value) continue;
      QByteArray const block = QByteArray(1, static_cast<char>(id.first)) + static_cast<char>(value.size() + 1) + value;
      if (Manners.Has(Manner::TellsEachByItself))
        report(QByteArray(1, 1) + block);
      else
        together += block;
    }
    if (together.size() > 1) report(together);
    return packages;
  }

 private:
  std::map<std::pair<int, int>, QByteArray> m_Told;

  // Node, slope, angles, operation, battery and display: their configuration and their settings.
  static inline std::map<QByteArray, QByteArray> const Functions = {
      {"config R 00 00",
       "01 00 3e 02 01 00 08 06 00 05 02 64 03 08 03 01 01 09 04 55 6e 69 74 06 01 01 06 d2 04 00 00 07 "
       "01 01 09 04 32 34 30 31 08 01 01 09 04 32 34 30 31 01 02 03 06 00 00 00 00 05 06 03 00 00 00"},
      {"R 00 00", "01 00 10 01 02 01 06 00 00 00 00 0a 06 03 00 00 00"},
      {"config R 05 00", "01 05 10 02 02 03 07 0a d7 a3 bc 05 07 0a d7 a3 3c"},
      {"R 05 00", "01 05 18 02 03 00 01 00 05 07 00 00 00 00 06 07 00 00 00 00 05 01 00 01 00"},
      {"config R 02 00",
       "01 02 2c 03 02 03 07 00 00 34 c3 05 07 00 00 34 43 04 02 03 07 00 00 34 c3 05 07 00 00 34 43 02 "
       "02 03 07 00 00 34 c3 05 07 00 00 34 43"},
      {"R 02 00",
       "01 02 35 02 03 00 01 00 05 07 00 00 00 00 06 07 00 00 00 00 03 03 00 01 00 05 07 00 00 00 00 06 "
       "07 00 00 00 00 04 03 00 01 00 05 07 00 00 00 00 06 07 00 00 00 00"},
      {"config R 64 00",
       "01 64 1e 02 02 03 06 00 00 00 00 05 06 01 00 00 00 03 02 03 06 00 00 00 00 05 06 02 00 00 00"},
      {"R 64 00", "01 64 0f 03 01 03 02 00 02 01 01 06 00 00 00 00"},
      {"config R 03 00", "01 03 10 05 02 03 06 00 00 00 00 05 06 0a 00 00 00"},
      {"R 03 00", "01 03 0f 05 01 00 01 00 01 01 01 06 00 00 00 00"},
      {"config R 08 00",
       "01 08 1e 07 02 03 06 00 00 00 00 05 06 07 00 00 00 06 02 03 06 00 00 00 00 05 06 07 00 00 00"},
      {"R 08 00", "01 08 11 06 01 03 02 00 07 01 03 02 00 03 01 03 02 03"},
  };
  // The same of a laser where it differs, and its beam.
  static inline std::map<QByteArray, QByteArray> const LaserFunctions = {
      {"config R 00 00",
       "01 00 47 02 01 00 08 07 00 05 02 64 03 08 04 03 01 01 09 04 55 6e 69 74 06 01 01 06 d2 04 00 00 07 01 01 "
       "09 04 32 34 30 31 08 01 01 09 04 32 34 30 31 01 02 03 06 00 00 00 00 05 06 03 00 00 00 0f 02 03 01 00 05 "
       "01 03"},
      {"R 00 00", "01 00 18 01 02 01 06 00 00 00 00 0a 06 03 00 00 00 0f 01 09 06 01 00 00 00"},
      {"config R 05 00",
       "01 05 2c 02 02 03 07 0a d7 23 bc 05 07 0a d7 23 3c 03 02 03 07 0a d7 23 bc 05 07 0a d7 23 3c 04 02 03 07 "
       "0a d7 23 bc 05 07 0a d7 23 3c"},
      {"R 05 00",
       "01 05 3a 02 03 00 01 00 05 07 00 00 00 00 06 07 00 00 00 00 03 03 00 01 00 05 07 00 00 00 00 06 07 00 00 "
       "00 00 04 03 00 01 00 05 07 00 00 00 00 06 07 00 00 00 00 05 01 00 01 00"},
      {"config R 64 00",
       "01 64 3a 03 02 03 06 00 00 00 00 05 06 02 00 00 00 04 02 03 06 00 00 00 00 05 06 01 00 00 00 05 02 03 06 "
       "00 00 00 00 05 06 01 00 00 00 06 02 03 06 00 00 00 00 05 06 01 00 00 00"},
      {"R 64 00",
       "01 64 4b 03 01 03 02 00 02 01 01 06 00 00 00 00 04 03 03 06 00 00 00 00 07 05 00 00 00 00 08 05 00 00 00 "
       "00 05 03 03 06 00 00 00 00 07 05 00 00 00 00 08 05 00 00 00 00 06 03 03 06 00 00 00 00 07 05 00 00 00 00 "
       "08 05 00 00 00 00"},
      {"config R 08 00",
       "01 08 36 07 02 03 06 00 00 00 00 05 06 07 00 00 00 06 02 03 06 00 00 00 00 05 06 07 00 00 00 03 03 03 06 "
       "00 00 00 00 05 06 14 00 00 00 00 08 07 03 04 05 06 07 08 09"},
      {"config R 04 00", "01 04 10 02 02 03 06 00 00 00 00 05 06 02 00 00 00"},
      {"R 04 00", "01 04 07 02 01 02 01 02"},
  };
};

}  // namespace Kavrel::Orvo::Dudoror
