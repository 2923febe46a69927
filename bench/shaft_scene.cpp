// The 3D scene of the shaft program in the real window. Goals on software OpenGL: the program is entered within 1 s; at
// rest the scene is not redrawn and the frame loop has 60 ticks a second; in motion there are at least 25 frames and 40
// ticks a second; a train of six takes less than 300 MB. Run it with tools/with-screen.

#include "BenchApplication.h"
#include "devices/demo/ModelMachine.h"
#include "programs/shaft/ShaftProgram.h"
#include "programs/shaft/scene/ShaftSceneFSM.h"
#include "scene/view/SceneNode.h"
#include "scene/view/SceneViewport.h"

using namespace Kavrel::Orvo;
using namespace Kavrel::Orvo::Shaft;

namespace {

SceneViewport* FindViewport(QQuickItem* item) {
  if (auto* const viewport = qobject_cast<SceneViewport*>(item)) return viewport;
  for (QQuickItem* const child : item->childItems())
    if (SceneViewport* const found = child->isVisible() ? FindViewport(child) : nullptr) return found;
  return nullptr;
}

// Calls `step` in every tick for five seconds. A change of the scene is anything that makes Qt draw it again.
void Watch(char const* name, QQuickWindow& window, FrameLoop& frames, std::function<void(int)> const& step) {
  constexpr double seconds = 5;
  RunFor(3);
  SceneViewport const* const viewport = FindViewport(window.contentItem());
  Scene const* const scene = viewport->ShownScene();
  int drawn = 0, ticks = 0, changes = 0;
  QObject const listener;
  auto const changed = [&] { ++changes; };
  QObject::connect(&window, &QQuickWindow::frameSwapped, &listener, [&] { ++drawn; });
  QObject::connect(viewport, &SceneViewport::cameraChanged, &listener, changed);
  QObject::connect(scene, &Scene::revised, &listener, changed);
  for (int i = 0; i < scene->Nodes()->Count(); ++i)
    QObject::connect(static_cast<SceneNode*>(scene->Nodes()->At(i)), &SceneNode::moved, &listener, changed);
  Subscription const tick = frames.Frame.Subscribe([&] { step(ticks++); });
  RunFor(seconds);
  std::printf("%-28s %5.1f frames/s %5.1f ticks/s %5d changes of the scene\n", name, drawn / seconds, ticks / seconds,
              changes);
}

}  // namespace

int main(int argc, char** argv) {
  BenchApplication bench(argc, argv, true);
  MainApplication& application = bench.Application;
  auto& window = bench.Window();
  FrameLoop& frames = application.Frames;
  RunFor(2);
  std::printf("memory in the main menu      %5d MB\n", LayoutRootViewModel::PSS());

  auto const enter = [&](char const* name, ProgramType type) -> ShaftProgram& {
    QElapsedTimer time;
    time.start();
    auto& program = bench.Open<ShaftProgram>(type);
    RunUntil([&] {
      SceneViewport const* const viewport = FindViewport(window.contentItem());
      return viewport && viewport->ShownScene() && viewport->ShownScene()->Nodes()->Count() > 0;
    });
    window.grabWindow();
    std::printf("%-28s %5.2f s\n", name, time.elapsed() / 1000.0);
    return program;
  };
  auto const orbit = [&](int) { FindViewport(window.contentItem())->orbit(1, 0); };

  ShaftProgram& pair = enter("entering, two machines", ProgramType::Shaft);
  Watch("prepare, orbiting", window, frames, orbit);
  ModelMachine const machine;
  pair.DataModel.Coupling(0).SetSC(machine.SC);
  pair.DataModel.Coupling(0).SetSM(machine.SM);
  pair.SendEvent(ShaftFSMEvent::Measure);
  RunUntil([&] { return application.DeviceManager.Slots()[0]->Select(66666); });
  RunUntil([&] { return application.DeviceManager.Slots()[1]->Select(55555); });
  machine.ShowOn(*application.TestSimulation, 20);
  RunFor(2);
  Watch("measure, live numbers", window, frames,
        [&](int tick) { machine.ShowOn(*application.TestSimulation, 20 + 0.15 * std::sin(tick)); });
  Watch("measure, turning", window, frames, [&](int tick) { machine.ShowOn(*application.TestSimulation, 20 + tick); });

  ShaftProgram& train = enter("entering again, a train", ProgramType::Train);
  while (train.DataModel.MachineCount() < 6) train.DataModel.AddMachine();
  using enum TrainItemType;
  std::array const types{Compressor6Throw, GearChange, GenericMachine, SupportBearing, GenericCylinder, DieselMotor};
  for (int i = 0; i < 6; ++i) train.DataModel.TrySetMachineType(i, types[i]);
  Watch("train of six, orbiting", window, frames, orbit);
  std::printf("memory with a train of six   %5d MB\n", LayoutRootViewModel::PSS());
}
