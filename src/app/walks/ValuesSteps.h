#pragma once

#include "app/tests/AppWindow.h"
#include "programs/values/ValuesProgram.h"

namespace Kavrel::Orvo {

// Taps "Take value" and waits for the value: while a unit is late, it is taken with that unit's next reading.
inline void TakeValue(AppWindow& app) {
  auto const& program = dynamic_cast<Values::ValuesProgram&>(*app.Application.Programs.Running());
  std::size_t const count = program.DataModel.SavedValues().size() + 1;
  app.Tap("values/take");
  app.Wait([&] { return program.DataModel.SavedValues().size() == count; }, "the value");
}

}  // namespace Kavrel::Orvo
