#pragma once

#include <gtest/gtest.h>

#include "gui/controls/tests/LiveDevices.h"
#include "programs/framework/ProgramHost.h"

namespace Kavrel::Orvo {

// All that a program works with, without a window. The units are those that the test lists; time passes when it says.
class ProgramFixture : public testing::Test, public LiveDevices {
 protected:
  // Lets so many seconds pass, frame by frame.
  void Run(double seconds) {
    for (double const end = Time.Seconds() + seconds; Time.Seconds() < end;) {
      Time.Advance(1.0 / FrameLoop::FramesPerSecond);
      Frames.Step();
    }
  }

  SettingsManager Settings{Configuration, Units, Texts};
  FeatureService Features{Configuration};
  Orvo::Storage Storage{Folder.path(), Settings, Host};
  ThreadHelper Background{Frames};
  Frame Screen{Texts, Units, Frames};
  Dialogs Over{Screen, Texts, Frames};
  DeviceSuperSystem Polling{Manager, Proxy};
  ProgramHost Programs;
  SessionManager Sessions{Frames, Storage, Settings, Texts, Host, Programs};
  KeyFileEncryptionService Encryption{Folder.filePath("installation.key")};
  ApplicationServices const Services{Frames,   Time,     Host,       Texts,      Units, Configuration, Settings,
                                     Features, Storage,  Background, Screen,     Over,  Proxy,         Manager,
                                     Polling,  Sessions, Programs,   Encryption, {}};
};

}  // namespace Kavrel::Orvo
