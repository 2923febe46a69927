#include <gtest/gtest.h>

#include "gui/framework/look/Icons.h"
#include "gui/framework/look/Sizes.h"

namespace Kavrel::Orvo {
namespace {

TEST(Sizes, EveryScreenHasAtLeast1280By800ViewUnits) {
  struct Case {
    QSizeF Pixels, Units;
  };
  for (auto const& [pixels, units] : {Case{{1280, 800}, {1280, 800}}, Case{{2560, 1600}, {1280, 800}},
                                      Case{{1920, 1080}, {1422.2, 800}}, Case{{640, 800}, {1280, 1600}}}) {
    Sizes sizes(nullptr);
    sizes.SetActualScreenSize(pixels);
    EXPECT_NEAR(sizes.ScreenWidth(), units.width(), 0.1);
    EXPECT_NEAR(sizes.ScreenHeight(), units.height(), 0.1);
    QPointF const corner = sizes.ApplyScreenScalingFactors(pixels.width(), pixels.height());
    EXPECT_NEAR(corner.x(), units.width(), 0.1);
    EXPECT_NEAR(corner.y(), units.height(), 0.1);
  }
}

TEST(Icons, ReadTheirTableAndGiveNothingForAnUnknownKey) {
  Icons const icons("# Icons\n\nIcon.Ok = F12C check\nIcon.Menu = 1F600\n");
  EXPECT_EQ(icons.Glyph("Icon.Ok"), QString(QChar(0xF12C)));
  EXPECT_EQ(icons.Glyph("Icon.Menu"), QStringLiteral(u"\U0001F600"));
  EXPECT_EQ(icons.Glyph("Icon.Missing"), QString());
}

}  // namespace
}  // namespace Kavrel::Orvo
