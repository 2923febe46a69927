/*
 * Gives LinuxHost a temporary folder to read batteries from, and checks its battery reports, its
 * picture scaling and its answers about the machine. PictureReader gets pictures that are built in
 * memory, encoded by QImageWriter and read back, and ScriptedHost passes a message between two
 * threads. Time comes from a manual clock, so the battery reports arrive when a test advances the
 * clock and steps the loop.
 */
#include <gtest/gtest.h>

#include <QBuffer>
#include <QColorSpace>
#include <QDir>
#include <QImage>
#include <QImageWriter>
#include <QTemporaryDir>
#include <thread>

#include "platform/Files.h"
#include "platform/LinuxHost.h"
#include "platform/PictureReader.h"
#include "testing/FullDisk.h"
#include "testing/ScriptedHost.h"

namespace Kavrel::Orvo {
namespace {

class LinuxHostTest : public testing::Test {
 protected:
  // Writes the folder of one power supply, with a file for each value. Files from an earlier call
  // stay, so a later call can change a single value.
  void Supply(QString const& name, std::map<QString, QByteArray> const& values) {
    QDir(m_Folder.path()).mkpath(name);
    for (auto const& [file, value] : values) WriteFileSafely(m_Folder.filePath(name + '/' + file), value + '\n');
  }

  // Declared before the host, which gets the folder's path and the loop when it is constructed.
  QTemporaryDir m_Folder;
  ManualClock m_Clock;
  FrameLoop m_Loop{m_Clock};
  LinuxHost m_Host{m_Loop, m_Folder.path()};
};

TEST_F(LinuxHostTest, ReportsTheBatteryOfTheMachineWhenItChanges) {
  QStringList reports;
  auto const changed = m_Host.BatteryChanged.Subscribe([&](BatteryCharge const& battery) {
    reports << QString::number(battery.Percent) + (battery.IsCharging ? "+" : "-");
  });
  auto const later = [&] {
    m_Clock.Advance(10);
    m_Loop.Step();
  };
  later();
  EXPECT_FALSE(m_Host.BatteryState());
  Supply("AC", {{"type", "Mains"}, {"online", "1"}});
  Supply("BAT0", {{"type", "Battery"}, {"capacity", "80"}, {"status", "Discharging"}});
  // A battery with the scope "Device" does not power the machine; its 5 % must not enter the
  // reports.
  Supply("A_mouse", {{"type", "Battery"}, {"scope", "Device"}, {"capacity", "5"}, {"status", "Discharging"}});
  later();
  // Nothing has changed since the last step, so this adds no second "80-".
  later();
  Supply("BAT0", {{"status", "Full"}});
  later();
  EXPECT_EQ(reports.join(" "), "80- 80+");
}

// The percentage is the mean of the batteries that are present: 0 and 98 give 49, while a battery
// with present set to 0 is left out and the 60 of the other remains. In these cases one
// discharging battery makes the machine count as not charging, and "Full" beside "Unknown" counts
// as charging.
TEST_F(LinuxHostTest, TwoBatteriesThatAreUsedUpOneAfterTheOther) {
  struct Battery {
    char const *Capacity, *Status, *Present = "1";
  };
  struct Case {
    Battery First, Second;
    int Percent;
    bool IsCharging;
  };
  for (auto const& [first, second, percent, isCharging] :
       {Case{{"2", "Discharging"}, {"98", "Not charging"}, 50, false},
        Case{{"0", "Unknown"}, {"98", "Discharging"}, 49, false},
        Case{{"0", "Not charging"}, {"8", "Discharging"}, 4, false},
        Case{{"30", "Charging"}, {"50", "Not charging"}, 40, true}, Case{{"100", "Full"}, {"60", "Unknown"}, 80, true},
        Case{{"0", "Unknown", "0"}, {"60", "Discharging"}, 60, false}}) {
    for (auto const& [name, battery] : {std::pair("BAT0", first), {"BAT1", second}}) {
      Supply(name, {{"type", "Battery"},
                    {"present", battery.Present},
                    {"capacity", battery.Capacity},
                    {"status", battery.Status}});
    }
    auto const state = m_Host.BatteryState();
    ASSERT_TRUE(state);
    EXPECT_EQ(state->Percent, percent);
    EXPECT_EQ(state->IsCharging, isCharging) << percent << " %";
  }
}

TEST_F(LinuxHostTest, ScalesPicturesDownOnly) {
  QString const large = m_Folder.filePath("large.png");
  QString const small = m_Folder.filePath("small.jpg");
  QImage(400, 100, QImage::Format_RGB32).save(large);
  // The width of 400 comes down to 200 and the height follows, from 100 to 50. The limit of 1000
  // below enlarges nothing, and there source and target are the same file.
  EXPECT_TRUE(m_Host.ResizeImage(large, small, 200));
  EXPECT_EQ(QImage(small).size(), QSize(200, 50));
  EXPECT_TRUE(m_Host.ResizeImage(small, small, 1000));
  EXPECT_EQ(QImage(small).size(), QSize(200, 50));
  // A transparent picture stays so, whatever its name: as a JPEG it would be black.
  QImage logo(400, 100, QImage::Format_ARGB32);
  logo.fill(Qt::transparent);
  logo.save(large);
  EXPECT_TRUE(m_Host.ResizeImage(large, small, 200));
  EXPECT_EQ(qAlpha(PictureReader(small).read().pixel(0, 0)), 0);
  EXPECT_FALSE(m_Host.ResizeImage(m_Folder.filePath("missing.png"), small, 10));
  // All of a file may have to be read, while the window waits.
  EXPECT_TRUE(QFile::resize(large, 1 << 30));
  EXPECT_FALSE(m_Host.ResizeImage(large, small, 10));
  // A drawing could show other files of the disk.
  WriteFile(large, "<svg xmlns='http://www.w3.org/2000/svg' width='20' height='20'><rect width='9' height='9'/></svg>");
  EXPECT_FALSE(m_Host.ResizeImage(large, small, 10));
}

// Phones and programs for print store their own meaning of red, and up to half a megabyte that explains it.
TEST(PictureReader, ConvertsColoursAndDropsTheirProfile) {
  QImage image(8, 8, QImage::Format_RGB32);
  image.fill(qRgb(200, 100, 100));
  // Only labels the pixels with another colour space; their numbers stay 200, 100, 100 until the
  // reader converts them.
  image.setColorSpace(QColorSpace::DisplayP3);
  QBuffer photo;
  QImageWriter(&photo, "png").write(image);
  // The writer has left the buffer open for writing; once closed, it can be opened again for
  // reading.
  photo.close();
  QImage const read = PictureReader(&photo).read();
  EXPECT_TRUE(read.colorSpace().iccProfile().isEmpty());
  // By the matrices of the two standards.
  EXPECT_NEAR(qRed(read.pixel(4, 4)), 215, 1);
  EXPECT_NEAR(qGreen(read.pixel(4, 4)), 93, 1);
  EXPECT_NEAR(qBlue(read.pixel(4, 4)), 97, 1);
}

// A scanned page with thin lines.
TEST(PictureReader, MakesAPictureOfTwoColoursSmallerWithShades) {
  QImage page(400, 400, QImage::Format_Mono);
  page.setColorTable({0xFF000000, 0xFFFFFFFF});
  // Every fourth row is black (index 0), the others white. Scaled to a quarter, a pixel averages
  // 255 * 3 / 4 = 191, where picking single rows would give 0 or 255.
  for (int y = 0; y < 400; ++y)
    for (int x = 0; x < 400; ++x) page.setPixel(x, y, y % 4 == 0 ? 0 : 1);
  QBuffer file;
  QImageWriter(&file, "png").write(page);
  file.close();
  PictureReader reader(&file);
  reader.setScaledSize({100, 100});
  QImage const read = reader.read();
  ASSERT_EQ(read.size(), QSize(100, 100));
  // Each pixel has one black line of four.
  for (int y = 10; y < 90; ++y) ASSERT_NEAR(qGray(read.pixel(50, y)), 191, 10) << y;
}

// Each scan takes the decoder over the whole picture again.
TEST(PictureReader, RefusesAPictureWithThousandsOfScans) {
  QImage image(64, 48, QImage::Format_RGB32);
  image.fill(Qt::red);
  QBuffer photo;
  QImageWriter writer(&photo, "jpeg");
  writer.setProgressiveScanWrite(true);
  writer.write(image);
  // From the last start-of-scan marker, FF DA, to just before the two bytes of the end marker: one
  // scan that can be repeated.
  QByteArray const lastScan = photo.data().sliced(photo.data().lastIndexOf("\xFF\xDA")).chopped(2);
  QByteArray const scans = lastScan.repeated(1000);

  auto const read = [](QByteArray bytes) {
    QBuffer file(&bytes);
    return PictureReader(&file).read().size();
  };
  EXPECT_EQ(read(photo.data()), image.size());
  EXPECT_EQ(read(photo.data() + scans), image.size()) << "Phones put a film behind the picture";
  // In front of the end marker the scans belong to the picture, so the result is an empty image;
  // behind that marker, as above, they do not count.
  EXPECT_EQ(read(photo.data().chopped(2) + scans + photo.data().last(2)), QSize(0, 0));
}

TEST_F(LinuxHostTest, APictureThatDoesNotFitOnTheDiskIsAFailure) {
  QString const photo = m_Folder.filePath("photo.png");
  QImage(400, 400, QImage::Format_RGB32).save(photo);
  {
    // Ends with its block, before the check that no partly written target is left behind.
    FullDisk const disk(100);
    EXPECT_FALSE(m_Host.ResizeImage(photo, m_Folder.filePath("small.jpg"), 200));
  }
  EXPECT_FALSE(QFile::exists(m_Folder.filePath("small.jpg")));
}

TEST_F(LinuxHostTest, KnowsDiskAndMemoryAndOffersNoRadio) {
  EXPECT_GT(m_Host.FreeSpace(m_Folder.path()), 0);
  EXPECT_GT(m_Host.GetMemoryInfoTotalPss(), 1000);
  m_Host.KavrelStartBluetooth();
  EXPECT_EQ(m_Host.DequeueMessage(std::chrono::milliseconds(0)), "OnBluetoothPoweredOff:");
  EXPECT_EQ(m_Host.DequeueMessage(std::chrono::milliseconds(0)), "");
  EXPECT_FALSE(m_Host.PickImage());
}

TEST(Host, CallbacksArriveFromOtherThreads) {
  ScriptedHost host;
  // The thread uses host by reference, so it has to be joined before host goes out of scope. The
  // message may come before or after the wait begins.
  std::thread radio([&] { host.Enqueue("OnPeripheralConnected:00:11:22:33:44:55ready"); });
  EXPECT_EQ(host.DequeueMessage(std::chrono::minutes(1)), "OnPeripheralConnected:00:11:22:33:44:55ready");
  radio.join();
}

}  // namespace
}  // namespace Kavrel::Orvo
