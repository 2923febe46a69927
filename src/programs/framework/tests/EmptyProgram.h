#pragma once

#include <gtest/gtest.h>

#include "persistence/session/SessionManager.h"
#include "programs/framework/ProgramBase.h"

namespace Kavrel::Orvo {

// A program without pages, slots and data. Exit must be called before it is destroyed.
struct EmptyProgram : ProgramBase {
  using ProgramBase::ProgramBase;
  ~EmptyProgram() override { EXPECT_EQ(Exits, 1); }
  QString ProgramName() const override { return "ValuesProgram"; }
  bool CanFinalize() const override { return true; }
  bool TemplateIsAvailable() const override { return true; }
  BaseDataModel& Data() override { return Model; }
  void Start() override {}
  void OnExiting() override { ++Exits; }
  BaseDataModel Model{Services.Sessions};
  int Exits = 0;
};

}  // namespace Kavrel::Orvo
