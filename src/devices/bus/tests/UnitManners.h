#pragma once

#include <random>
#include <set>

namespace Kavrel::Orvo {

// What a unit may do by its protocol, besides answering everything at once. The tests' units follow it, and random jobs
// draw some for each unit.
enum class Manner {
  // A detector.
  NoAngle,         // as on a vertical shaft
  IgnoresVersion,  // the request for its version is never answered
  HasNoBattery,    // no characteristic with the battery's level
  // A level or a laser.
  RefusesConfigurationOnce,
  RefusesSettingsOnce,
  RefusesReportsOnce,
  RefusesAFunction,  // always
  RefusesAReport,    // always, and all that are asked for together with it
  TellsOnlyChanges,
  TellsEachByItself,
  // A vibration probe.
  TellsSpeedLast,  // a moment after the other values of a reading
  HidesSpeed,      // it can't be read, only sent
  MissesACommand,  // the first one
  // Each unit.
  IgnoresChanges,  // never answers one, or a command, as with another access code
  AnswersLate,     // after 0.7 s
};

struct UnitManners : std::set<Manner> {
  using set::set;
  bool Has(Manner manner) const { return contains(manner); }

  static UnitManners Random(std::mt19937& random) {
    UnitManners manners;
    for (int i = 0; i <= static_cast<int>(Manner::AnswersLate); ++i) {
      if (random() % 4 == 0) manners.insert(static_cast<Manner>(i));
    }
    return manners;
  }
};

}  // namespace Kavrel::Orvo
