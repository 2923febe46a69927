#include "app/tests/AppWindow.h"
#include "programs/shaft/ShaftProgram.h"
namespace Kavrel::Orvo::Shaft {
TEST(ShaftPrepareWalk, First) {
  QTemporaryDir folder;
  AppWindow App{folder.path(), true};
  App.TapText("Shaft alignment");
  App.Element("shaft/prepare/menu0");
  App.Picture("first");
}
}
