#include "gallery/Gallery.h"

#include <gtest/gtest.h>

#include "testing/MessageCatcher.h"

namespace Kavrel::Orvo {
namespace {

// A control that warns, or a page that stays empty, would be seen by every user.
TEST(Gallery, EveryPageShowsItselfWithoutAWarning) {
  Gallery gallery;
  for (QString const& page : Gallery::Pages()) {
    MessageCatcher messages;
    QImage const picture = gallery.Picture(page);
    EXPECT_EQ(messages.Lines().join('\n').toStdString(), "") << page.toStdString();
    EXPECT_EQ(picture.size(), QSize(1280, 800));
    EXPECT_GT(picture.convertToFormat(QImage::Format_Indexed8).colorCount(), 10) << page.toStdString();
  }
}

}  // namespace
}  // namespace Kavrel::Orvo
