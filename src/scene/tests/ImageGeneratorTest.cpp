#include "scene/ImageGenerator.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

#include "scene/ChooseOpenGL.h"
#include "scene/view/ViewLayout.h"
#include "testing/MessageCatcher.h"

namespace Kavrel::Orvo {
namespace {

// Flat rings of pure colours. Only the quarter from "up" towards +z is red.
SceneContent TwoRings(CameraSettings camera) {
  camera.Subject = Bounds{{-2, -2, -2}, {2, 2, 2}}.Corners();
  return {.Objects{{.Name = "a", .Arc = ArcMesh{.Colors{Qt::red, Qt::blue, Qt::transparent, Qt::blue}}},
                   {.Name = "b",
                    .Place = Pose{{1, 1.5, -1}}.Turned({1, 1.5, -1}, {0, 1, 0}, -30),
                    .Paint = Qt::green,
                    .Arc = ArcMesh{0.3f, 0.5f}}},
          .Camera = camera};
}

// Flat items are placed by our own projection, so the two must agree.
TEST(ImageGenerator, DrawsEachPointWhereTheCameraProjectsIt) {
  MessageCatcher messages;
  ChooseOpenGL();
  ImageGenerator generator;
  for (CameraSettings const& settings :
       {CameraSettings{.Yaw = 60, .Pitch = 20}, CameraSettings{.Yaw = 240, .Pitch = 30, .IsOrthographic = true}}) {
    SceneContent const content = TwoRings(settings);
    QImage const picture = generator.Generate(content);
    ASSERT_EQ(picture.size(), QSize(1536, 768));
    Camera const camera = ViewLayout{.Size{512, 256}, .Gap = 5}.Aim(content);
    auto const at = [&](QVector3D point) { return picture.pixel((camera.Project(point) * 3).toPoint()); };
    EXPECT_EQ(at({0, 0.53f, 0.53f}), qRgb(255, 0, 0));
    EXPECT_EQ(at({0, -0.53f, 0.53f}), qRgb(0, 0, 255));
    EXPECT_EQ(at({0, -0.53f, -0.53f}), 0u);
    EXPECT_EQ(at(content.Objects[1].Place.Map({0, 0, 0.4f})), qRgb(0, 255, 0));
    EXPECT_EQ(at(content.Objects[1].Place.Position), 0u);
  }
  EXPECT_EQ(messages.Lines().join('\n').toStdString(), "");
}

// In a process of its own, because OpenGL reads the version once.
TEST(ImageGenerator, DrawsTheSameOnAGraphicsChipWithOldOpenGL) {
  QProcess test;
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("MESA_GL_VERSION_OVERRIDE", "2.1");
  environment.insert("MESA_GLSL_VERSION_OVERRIDE", "120");
  test.setProcessEnvironment(environment);
  test.setProcessChannelMode(QProcess::ForwardedChannels);
  test.start(QCoreApplication::applicationFilePath(),
             {"--gtest_filter=ImageGenerator.DrawsEachPointWhereTheCameraProjectsIt"});
  ASSERT_TRUE(test.waitForFinished(60'000));
  EXPECT_EQ(test.exitStatus(), QProcess::NormalExit);
  EXPECT_EQ(test.exitCode(), 0);
}

TEST(ImageGenerator, HazePalesAndAlphaLetsTheBackgroundThrough) {
  ImageGenerator generator;
  auto const middle = [&](float haze, float alpha, ImageGenerator::Background background) {
    QImage const picture = generator.Generate(
        {.Objects{{.Model = "GenericBox", .Haze = haze, .Alpha = alpha}}, .Camera{.Pitch = 0}}, {128, 64}, background);
    return picture.pixelColor(picture.rect().center());
  };
  using enum ImageGenerator::Background;
  QColor const plain = middle(0, 1, Transparent);
  EXPECT_GT(plain.blue(), plain.red() + 30);
  EXPECT_NEAR(middle(0.5, 1, Transparent).red(), (plain.red() + 255) / 2, 2);
  EXPECT_EQ(middle(0.5, 1, Transparent).alpha(), 255);
  EXPECT_NEAR(middle(0, 0.1f, Transparent).alpha(), 35, 15);
  EXPECT_EQ(middle(0, 0, White), Qt::white);
}

TEST(ImageGenerator, AlsoWritesThePictureWhereTheSceneAsksForIt) {
  QTemporaryDir const folder;
  QString const path = folder.filePath("resultM.png");
  QImage const picture = ImageGenerator().Generate({.Objects{{.Model = "GenericBox"}}, .SaveAs = path}, {128, 64});
  EXPECT_EQ(QImage(path), picture.convertToFormat(QImage::Format_ARGB32));
}

}  // namespace
}  // namespace Kavrel::Orvo
