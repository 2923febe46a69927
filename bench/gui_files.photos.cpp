// Scrolls a list of 1,000 photos of 12 megapixels to its end. Goal: the pictures there are shown after 0.5 s.

#include <QGuiApplication>
#include <QTemporaryDir>
#include <cstdio>
#include <random>

#include "foundation/ThreadHelper.h"
#include "gui/files/pictures/PictureVM.h"

using namespace Kavrel::Orvo;

int main(int argc, char** argv) {
  QGuiApplication const application(argc, argv);
  QTemporaryDir const folder;
  QString const path = folder.filePath("photo.jpg");
  QImage photo(4000, 3000, QImage::Format_Grayscale8);
  std::ranges::generate_n(photo.bits(), photo.sizeInBytes(), [random = std::minstd_rand()]() mutable {
    return static_cast<uchar>(random() % 64);  // a real photo takes as long to decode
  });
  photo.save(path);

  Clock const clock;
  FrameLoop frames(clock);
  ThreadHelper threads(frames);
  std::vector<PictureVM> pictures(1000);
  double const start = clock.Seconds();
  for (PictureVM& picture : pictures) picture.LoadPatiently(threads, path, {192, 128});
  while (!std::all_of(pictures.end() - 8, pictures.end(), [](PictureVM const& last) { return last.IsLoaded(); })) {
    frames.Step();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  std::printf("The last eight pictures are shown after %.2f s\n", clock.Seconds() - start);
}
