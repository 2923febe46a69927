#pragma once

#include <gtest/gtest.h>

#include <QtGlobal>
#include <algorithm>
#include <functional>
#include <iostream>
#include <random>

namespace Kavrel::Orvo {

struct RandomDay {
  int Steps;
  std::function<void()> Begin;
  std::function<void(int step)> Step;  // does something and checks the result
  std::function<void()> End;
};

// Tries days until one fails, each with a seed of its own. ORVO_DAYS=2000 tries as many, from ORVO_SEED on. `doing` names
// the current step.
inline void TryDays(RandomDay const& day, std::mt19937& random, char const* const& doing) {
  int const first = qEnvironmentVariableIntValue("ORVO_SEED");
  int const last = first + std::max(4, qEnvironmentVariableIntValue("ORVO_DAYS"));
  for (int seed = first; seed < last; ++seed) {
    random.seed(seed);
    day.Begin();
    for (int step = 0; step < day.Steps; ++step) {
      day.Step(step);
      if (testing::Test::HasFailure()) {
        ADD_FAILURE() << "seed " << seed << ", step " << step << ": " << doing;
        return;
      }
    }
    day.End();
  }
  std::cout << (last - first) * day.Steps << " steps in " << last - first << " days\n";
}

}  // namespace Kavrel::Orvo
