#include "app/tests/AppWindow.h"
#include "programs/shaft/ShaftProgram.h"
namespace Kavrel::Orvo::Shaft {
TEST(ShaftPrepareWalk, First) {
  QTemporaryDir folder;
  AppWindow App{folder.path(), true};
  App.Tap("mainmenu/shaftgroup");
  App.Tap("mainmenu/horizontal");
  App.Element("prepare/menu0");
  App.Picture("first");
}
}  // namespace Kavrel::Orvo::Shaft
