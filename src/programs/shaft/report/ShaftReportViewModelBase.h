#pragma once

#include "calculations/shaft/SimpleSoftfootModel.h"
#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/ShaftMeasurementResult.h"
#include "programs/shaft/scene/ShaftReportPictures.h"
#include "reports/ReportViewModelBase.h"
#include "reports/tables/TrainRows.h"

namespace Kavrel::Orvo::Shaft {

class SoftfootDataModel;

// One of the four values of a coupling result.
struct ResultCell {
  Direction Plane;
  bool IsFirst;

  FormattedResult const& Value(ShaftMeasurementResult const& result) const {
    return IsFirst ? In(result).Result1 : In(result).Result2;
  }
  int Grade(ShaftMeasurementResult const& result) const {
    return IsFirst ? In(result).ToleranceGrading1 : In(result).ToleranceGrading2;
  }
  ShaftResult const& In(ShaftMeasurementResult const& result) const {
    return Plane == Direction::V ? result.V : result.H;
  }
};

// What the report on two machines and the report on a train share. The results are calculated at construction.
class ShaftReportViewModelBase : public ReportViewModelBase {
 public:
  static constexpr UnitAttribute SmallLength{Quantity::Length, Classification::Small};
  static constexpr UnitAttribute MediumLength{Quantity::Length, Classification::Medium};
  static constexpr UnitAttribute SmallAngle{Quantity::Angle, Classification::Small};
  static constexpr UnitAttribute Speed{Quantity::Frequency, Classification::Small};

  ShaftReportViewModelBase(ReportContext const& context, ShaftDataModel& dataModel);
  void DeclareTags(ReportTags& tags) override;

  std::shared_ptr<ShaftCalcContext> const CalcContextAsFound, CalcContextAsLeft;

 protected:
  // Adds the quoted names of ReportIcons.
  PictureMaker HandleImage(QString const& imageType, int suffix) override;
  static PictureMaker PictureIfAny(QImage const& image) { return image.isNull() ? nullptr : PictureOf(image); }

  // First: the oldest result of a coupling that was measured again before it was adjusted; no values at others.
  enum class Stage { First, AsFound, AsLeft };
  // "first", "asfound", or else as left.
  static Stage ParseStage(QString const& text);
  ShaftCalcContext const& ContextOf(Stage stage) const {
    return stage == Stage::AsLeft ? *CalcContextAsLeft : *CalcContextAsFound;
  }

  QString Text(double value, UnitAttribute unit) const { return ValueText(value, unit.Quantity, unit.Classification); }
  QString Text(FormattedResult const& result) const { return result.ToString(Context.Units); }
  bool HasValues(ShaftMeasurementResult const& result) const;
  // What the two values of each plane are, which a later manual entry does not change.
  ShaftMeasurementType TypeOf(ShaftMeasurementResult const& result, int coupling) const;
  // A gap has its diameter: "0.02 mm/200 mm".
  QString ConvertedValueWithUnit(ResultCell cell, ShaftMeasurementResult const& result, int coupling) const;
  // "S-M" becomes "S-M (mm)".
  QString WithDistanceUnit(QString const& label) const { return label + " (" + DistTableUnit() + ')'; }
  // "Offset (mm)"; at an end of a spacer shaft "A: Gap/150mm (mm)".
  QString ResultHeading(ResultCell cell, ShaftMeasurementResult const& result, int coupling) const;
  // Empty for the manual method.
  QString GetMethodName(MeasurementMethod method) const;
  QColor GradingColor(int coupling, int grade) const;
  // The pale form of that colour, on which dark text is easy to read.
  QColor GradingTint(int coupling, int grade) const;
  // Empty for an ungraded result.
  QString GradeText(int coupling, int grade) const;
  QString GradeText(int coupling, ResultCell cell, ShaftMeasurementResult const& result) const;
  // NaN for a foot that was not calculated.
  double FootValue(int machine, int foot, Direction direction) const;

  // The time of the newest soft foot value of those machines; after that of the oldest, when it is from another day.
  // Empty without a result.
  QString SoftfootTime(SoftfootDataModel const& softfoot, std::initializer_list<SoftfootMachine> machines) const;

  // The picture name that illustrates a value; empty for a missing one, which must not look aligned.
  QString ResultBoxIconName(ShaftMeasurementResult const& result, ResultCell cell, int coupling, bool mirror) const;
  // The same as a picture, turned as the result page shows it.
  QImage GetReportResultBoxIcon(ShaftMeasurementResult const& result, ResultCell cell, int coupling) const;

  ShaftDataModel& DataModel;
  ShaftReportPictures Pictures;
  std::shared_ptr<SoftfootDataModel const> const Softfoot;  // null for a train, which has one for each coupling

 private:
  QString OtherDayOf(Stage stage, int coupling) const;
  // Whether any coupling has values as left. After shims were put in, none has until it is measured again.
  bool HasResult() const;
  QString DistTableUnit() const { return UnitText(Quantity::Length, Classification::Medium); }
  QString DetectorSerialNumbers() const;
  bool HasThermalTarget() const;
  ReportTableList ThermalFeetTable() const;
  std::vector<FootTableRow> FootTable() const;
};

}  // namespace Kavrel::Orvo::Shaft
