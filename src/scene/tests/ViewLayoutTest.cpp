#include "scene/view/ViewLayout.h"

#include <gtest/gtest.h>

#include <QRandomGenerator>

#include "scene/view/FieldLayout.h"

namespace Kavrel::Orvo {
namespace {

TEST(Camera, ProjectsLeftHandedAxes) {
  struct Case {
    float Yaw, Pitch, Closeness;
    QPointF Expected;
  };
  // The point (1, 2, 5), at 10 units of the view for each of the scene.
  for (Case const& c : {Case{0, 0, 0, {110, 30}}, Case{180, 0, 0, {90, 30}}, Case{0, 90, 0, {110, 0}},
                        Case{180, 90, 0, {90, 100}}, Case{0, 0, 0.2f, {105, 40}}}) {
    QPointF const seen = Camera{{200, 100}, {}, c.Yaw, c.Pitch, 10, c.Closeness}.Project({1, 2, 5});
    EXPECT_LT(QLineF(seen, c.Expected).length(), 1e-3) << c.Yaw << " " << c.Pitch;
  }
}

TEST(Camera, BlendsTheShortWayRoundAndEndsExactly) {
  Camera const from{.Yaw = 350, .Closeness = 0.1f}, to{.Yaw = 10};
  EXPECT_FLOAT_EQ(Camera::Blend(from, to, 0.5).Yaw, 360);
  EXPECT_FLOAT_EQ(Camera::Blend(from, to, 0.5).Closeness, 0.05f);
  EXPECT_EQ(Camera::Blend(from, to, 1.5), to);
  EXPECT_EQ(Camera::Blend(from, to, -1), from);
}

TEST(ViewLayout, TheSubjectFillsWhatTheInsetsLeave) {
  ViewLayout const layout{.Size{1000, 600}, .Insets{300, 0, 100, 0}, .Gap = 10};
  SceneContent const content{.Camera{.Subject = Bounds{{2, -1, -1}, {12, 1, 1}}.Corners(), .Yaw = 30, .Pitch = 20}};
  Camera const camera = layout.Aim(content);
  QPolygonF image;
  for (QVector3D const& point : content.Camera.Subject) image << camera.Project(point);
  EXPECT_NEAR(image.boundingRect().left(), 310, 0.5);
  EXPECT_NEAR(image.boundingRect().right(), 890, 0.5);
  EXPECT_NEAR(image.boundingRect().center().y(), 300, 0.5);
}

TEST(FieldLayout, ItemsThatWouldOverlapAreMovedEquallyFar) {
  EXPECT_EQ(FieldLayout::Spread({52, 48, 90, 0}, 10, 5, 85), (QList<double>{55, 45, 85, 5}));
}

TEST(ViewLayout, FieldsNeverOverlapOrLeaveTheViewFromAnyDirection) {
  QRandomGenerator random(7);
  ViewLayout const layout{.Size{1244, 588}, .Insets{0, 0, 0, 20}};
  for (int round = 0; round < 200; ++round) {
    SceneContent content{.Objects{{.Model = "Generator"}}};
    for (int i = 0; i < 5; ++i) content.Headers[QString("Slot%1").arg(i)] = QVector3D(-i, 0, 0);
    for (int i = 0; i <= round % 30; ++i) {
      QVector3D const at(random.bounded(12.) - 8, i % 7 ? -1 : 2, -random.bounded(2.));
      content.Annotations.Inputs.append({{at, at + QVector3D(0, i % 7 ? -0.2 : 0.2, 0)}, QString::number(i)});
    }
    Orbit const orbit{1.f * random.bounded(360), 1.f * random.bounded(78), 0.6f + random.bounded(19) / 10.f};
    QList<QRectF> const fields = layout.Flatten(content, layout.Aim(content, orbit)).Fields.values();
    ASSERT_EQ(fields.size(), 6 + round % 30);
    for (int i = 0; i < fields.size(); ++i) {
      ASSERT_TRUE(QRectF(0, 0, 1244, 568).contains(fields[i])) << round;
      for (int k = 0; k < i; ++k) ASSERT_FALSE(fields[i].adjusted(-11, -11, 11, 11).intersects(fields[k])) << round;
    }
  }
}

TEST(ViewLayout, TheCameraLeavesRoomForRowsOfFields) {
  ViewLayout const layout{.Size{800, 400}};
  SceneContent content{.Objects{{.Model = "VerticalMachine"}}, .Camera{.Pitch = 0, .IsOrthographic = true}};
  for (int i = 0; i < 8; ++i) content.Annotations.Inputs.append({{{0, -2, 0}, {0, -2.1f, 0}}, QString::number(i)});
  Camera const camera = layout.Aim(content);
  for (QRectF const& field : layout.Flatten(content, camera).Fields)
    EXPECT_GT(field.top(), camera.Project({0, -2, 0}).y());
}

}  // namespace
}  // namespace Kavrel::Orvo
