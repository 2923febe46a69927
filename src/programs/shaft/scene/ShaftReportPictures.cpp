#include "programs/shaft/scene/ShaftReportPictures.h"

#include "foundation/texts/Lexicon.h"
#include "foundation/types/Prefix.h"
#include "foundation/units/LocalizedUnit.h"
#include "foundation/units/UnitAndResolutionHandler.h"
#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/scene/HorizontalReportScenes.h"
#include "programs/shaft/scene/vertical/FlangePicture.h"

namespace Kavrel::Orvo::Shaft {
namespace {

// The value of a field by its key: "0-S-M", "B-F1-F2", "FlangeDiameter" …
double FieldDistance(ShaftDataModel const& model, QString const& key) {
  if (key == "FlangeDiameter") return model.FlangeDiameter();
  QString const owner = key.section('-', 0, 0), from = key.section('-', 1, 1), to = key.section('-', 2);
  if (owner[0].isDigit()) {
    ShaftCoupling const& coupling = model.Coupling(owner.toInt());
    return to == "M" ? coupling.SM() : to == "B" ? coupling.AB() : coupling.SC();
  }
  int const machine = Prefix::PrefixToIndex(owner);
  return model.GetDistanceValue(machine, from == "M" ? 0 : (from == "S" ? to : from).mid(1).toInt());
}

}  // namespace

bool ShaftReportPictures::Exists(std::optional<int> machine) const {
  return m_Model.MachineCount() >= 2 && machine.value_or(0) >= 0 && machine.value_or(0) < m_Model.MachineCount();
}

QImage ShaftReportPictures::Result(Direction plane, QSize size) {
  if (!Exists({})) return {};
  if (m_Model.IsHorizontal()) return m_Generator.Generate(ReportResultImage(m_Model, plane), size);
  ShaftCalcContext const result(m_Model, CalculationObjectType::AsLeft, false);
  return m_Generator.Generate(FlangePicture(m_Model).Result(&result, plane), size);
}

QImage ShaftReportPictures::MachineView(std::optional<int> machine, QSize size) {
  if (!Exists(machine)) return {};
  return m_Generator.Generate(MachineViewContent(machine), size, ImageGenerator::Background::White);
}

QImage ShaftReportPictures::Softfoot(std::optional<int> machine, QSize size) {
  if (!Exists(machine) || !m_Model.IsHorizontal()) return {};
  return m_Generator.Generate(machine ? ReportSoftfootImage(m_Model, *machine) : ReportSoftfootImage(m_Model), size,
                              ImageGenerator::Background::White);
}

QImage ShaftReportPictures::ShimView(QSize size) {
  if (!Exists({}) || m_Model.IsHorizontal()) return {};
  return m_Generator.Generate(FlangePicture(m_Model).ShimView(), size);
}

SceneContent ShaftReportPictures::MachineViewContent(std::optional<int> machine) const {
  SceneContent content = !m_Model.IsHorizontal() ? FlangePicture(m_Model).Dimensioned(true)
                         : machine               ? ReportMachineImage(m_Model, *machine)
                                                 : ReportMachineImage(m_Model);
  for (Dimensions::Input& input : content.Annotations.Inputs) Label(input);
  return content;
}

void ShaftReportPictures::Label(Dimensions::Input& input) const {
  if (input.Key == "Bolts") {
    input.Label = m_Lexicon["PreparePage_Bolts"];
    input.Value = QString::number(m_Model.Bolts());
    return;
  }
  input.Label = input.Key == "FlangeDiameter" ? m_Lexicon["PreparePage_Flange_Diameter"]
                                              : input.Key.section('-', 1).replace('-', u'–');
  double const distance = FieldDistance(m_Model, input.Key);
  if (std::isnan(distance)) return;
  input.Value = m_Units.ViewString(distance, Quantity::Length, Classification::Medium) + ' ' +
                LocalizedUnit::AsLocalizedString(m_Units, m_Lexicon, Quantity::Length, Classification::Medium);
}

}  // namespace Kavrel::Orvo::Shaft
