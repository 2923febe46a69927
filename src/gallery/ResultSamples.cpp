#include "gallery/ResultSamples.h"

#include "calculations/tolerances/ShaftDefaultToleranceTables.h"
#include "gui/controls/results/ShaftToleranceGradingUtils.h"

namespace Kavrel::Orvo {

ResultSamples::ResultSamples() {
  auto const& table = ShaftDefaultToleranceTables::All().front();
  for (auto const& [text, grade] : {std::pair{"0.22", -1}, {"-0.06", 0}, {"0.03", 1}, {"-12.345", -2}}) {
    auto& box = m_Boxes.Add(std::make_unique<ResultBoxVM>(table, ResultChannel::Vertical, true));
    box.SetResult(text);
    box.SetToleranceValue(grade);
    box.SetResultIcon(IconSelector::ShortFlexAngle(SignOf(box.Result().toDouble())));
  }
  for (double const offset : {0.4, 0.0}) {
    auto const grader = [offset](double) { return offset > 0 ? -1 : 1; };
    auto const printer = ShaftToleranceGradingUtils::PrettyGrade;
    auto& label = m_Labels.Add(std::make_unique<OffsetLabelVM>(m_Units, grader, printer, ResultChannel::Vertical));
    label.SetInfoText("Offset");
    label.SetRealValue(offset);
    auto gap = std::make_unique<GapLabelVM>(m_Units, grader, printer, ResultChannel::Vertical, false);
    gap->SetInfoText("Gap");
    gap->SetGapLength(250);
    gap->SetRealValue(-offset / 400);
    m_Labels.Add(std::move(gap));
  }
}

ResultValues ResultSamples::Values() {
  auto const& table = *ShaftDefaultToleranceTables::All().front();
  return {{{{0.4, Quantity::Length, -1, table.GradingBackground(-1)},
            {-0.0006, Quantity::Angle, 0, table.GradingBackground(0)},
            {0.02, Quantity::Length, 1, table.GradingBackground(1)},
            {qQNaN(), Quantity::Angle}}}};
}

}  // namespace Kavrel::Orvo
