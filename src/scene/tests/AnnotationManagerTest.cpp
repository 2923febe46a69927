#include "scene/annotations/AnnotationManager.h"

#include <gtest/gtest.h>

#include "foundation/Log.h"

namespace Kavrel::Orvo::Dimensions {
namespace {

Distance const ToFoot{.Other = QVector3D(4, 1, 2),
                      .Offset{0, 0, -1},
                      .InputKey = "A-F1-F2",
                      .InputOffset{0, 0, -0.5},
                      .InputLineOffset = 0.25};

Lists ListsOf(QList<Distance> const& distances, AnnotationManager const& manager = {}) {
  return manager.UpdateLineLists({{.Name = "F2", .Position{0, 0, 1}, .Distances = distances}});
}

TEST(AnnotationManager, ADistanceBecomesAnOffsetLineWithGuideLinesAndAField) {
  Lists const lists = ListsOf({ToFoot});
  EXPECT_EQ(lists.DistanceLines, (QList<Line>{{{0, 0, -2}, {4, 0, -2}}}));
  EXPECT_EQ(
      lists.GuideLines,
      (QList<Line>{
          {{4, 0, -1}, {4, 1, -1}}, {{4, 1, -1}, {4, 1, -2}}, {{0, 0, -1}, {0, 0, -2}}, {{4, 0, -1}, {4, 0, -2}}}));
  ASSERT_TRUE(lists.FindInput("a-f1-f2"));
  EXPECT_EQ(lists.Inputs[0].Connector, (Line{{1, 0, -2}, {1, 0, -2.5}}));
}

TEST(AnnotationManager, MirroringMovesEverythingToTheOtherSideWhereItIsAllowed) {
  EXPECT_EQ(ListsOf({ToFoot}, {.DoMirror = true}).Inputs[0].Connector, (Line{{1, 0, 2}, {1, 0, 2.5}}));
  EXPECT_EQ(ListsOf({ToFoot}, {.CanMirror = false, .DoMirror = true}).Inputs[0].Connector,
            (Line{{1, 0, 0}, {1, 0, -0.5}}));
}

TEST(AnnotationManager, TheAnchorStaysOnTheLine) {
  Distance distance = ToFoot;
  distance.InputLineOffset = -0.5;
  EXPECT_EQ(ListsOf({distance}).Inputs[0].Connector.StartPoint.x(), 0);
  distance.InputLineOffset = 1.7f;
  EXPECT_EQ(ListsOf({distance}).Inputs[0].Connector.StartPoint.x(), 4);
}

TEST(AnnotationManager, SceneAndReportEachGetTheirOwnDistance) {
  Distance scene = ToFoot, report = ToFoot;
  scene.RenderIn = RenderEnvironment::Scene;
  report.RenderIn = RenderEnvironment::Report;
  report.Offset = {0, -3, 0};
  Log::ResetLog();
  EXPECT_EQ(ListsOf({scene, report}).DistanceLines, (QList<Line>{{{0, 0, -2}, {4, 0, -2}}}));
  EXPECT_EQ(ListsOf({scene, report}, {.InReport = true}).DistanceLines, (QList<Line>{{{0, -3, -1}, {4, -3, -1}}}));
  EXPECT_TRUE(Log::GetLog(LogLevel::Error).empty());
}

TEST(AnnotationManager, ARepeatedKeyIsLoggedUnlessTheWholeDistanceIsTheSame) {
  Distance other = ToFoot;
  other.Offset = {};
  Log::ResetLog();
  EXPECT_EQ(ListsOf({ToFoot, ToFoot, other}), ListsOf({ToFoot}));
  ASSERT_EQ(Log::GetLog(LogLevel::Error).size(), 1u);
  EXPECT_EQ(Log::GetLog(LogLevel::Error)[0].Text, "already got input for A-F1-F2");
}

TEST(AnnotationManager, AFieldNeedsNoLineButALineNeedsALength) {
  Lists const free = ListsOf({{.InputKey = "0-RPM"}});
  EXPECT_EQ(free.Points(), (QList<QVector3D>{{0, 0, -1}}));
  EXPECT_EQ(ListsOf({{.Other = QVector3D(0, 0, 5), .InputKey = "flat"}}), Lists());
}

TEST(AnnotationManager, HorizontalDimensionsMarkTheirPointsAndPlumbLinesAreDashed) {
  EXPECT_TRUE(ListsOf({ToFoot}).Dots.isEmpty());
  Distance horizontal = ToFoot;
  horizontal.Horizontal = true;
  EXPECT_EQ(ListsOf({horizontal}).Dots, (QList<QVector3D>{{0, 0, -1}, {4, 1, -2}}));
  EXPECT_EQ(AnnotationManager().UpdateLineLists({{.Position{0, 0, 1}, .GuideLines{{0, 3, 1}}}}).GuideLines,
            (QList<Line>{{{0, 0, -1}, {0, 3, -1}, true}}));
}

TEST(AnnotationManager, AVerticalPathGoesUpFirst) {
  auto const path = SquareLines({0, 0, 0}, {1, 2, 0}, Axis::Y);
  EXPECT_EQ(path[1], (Line{{0, 0, 0}, {0, 2, 0}}));
  EXPECT_EQ(path[0], (Line{{0, 2, 0}, {1, 2, 0}}));
  EXPECT_FALSE(path[2]);
}

}  // namespace
}  // namespace Kavrel::Orvo::Dimensions
