#pragma once

#include <QList>
#include <QtNumeric>

#include "foundation/NotifyPropertyChangedBase.h"
#include "gui/controls/results/IconSelector.h"
#include "gui/controls/results/ResultChannel.h"
#include "gui/framework/ForViews.h"

namespace Kavrel::Orvo {

class UnitAndResolutionHandler;

// One value in system units with its tolerance grade. Its sign is that of the displayed value.
class GradedLabelVM : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(QString, InfoText, "Default Text")
  NOTIFIED(int, ToleranceValue, 0)
  Q_PROPERTY(double RealValue READ RealValue WRITE SetRealValue NOTIFY ValueChanged)
  Q_PROPERTY(QString ToleranceGrading READ ToleranceGrading NOTIFY ToleranceValueChanged)
  Q_PROPERTY(bool IsPositive READ IsPositive NOTIFY ValueChanged)
  Q_PROPERTY(bool IsNegative READ IsNegative NOTIFY ValueChanged)
  Q_PROPERTY(bool IsZero READ IsZero NOTIFY ValueChanged)
  Q_PROPERTY(QString ResultIcon READ ResultIcon NOTIFY ValueChanged)
  Q_PROPERTY(bool IsMirrored READ IsMirrored WRITE SetIsMirrored NOTIFY IsMirroredChanged)
  Q_PROPERTY(int IconScaleX READ IconScaleX NOTIFY IsMirroredChanged)
  Q_PROPERTY(int IconScaleY READ IconScaleY NOTIFY IsMirroredChanged)

 public:
  using Grader = std::function<int(double)>;
  using GradePrinter = std::function<QString(int)>;

  // Set these before the label is shown: they raise no change.
  ShaftMeasurementType CouplingType = ShaftMeasurementType::OffsetAngle;
  Orvo::MeasurementType MeasurementType = Orvo::MeasurementType::HorizontalShaft;
  Orvo::ResultChannel const ResultChannel;

  double RealValue() const { return m_RealValue; }
  // Grades the value again even if it is the same: the tolerance may have changed.
  virtual void SetRealValue(double value);
  QString ToleranceGrading() const { return m_GradePrinter(ToleranceValue()); }

  bool IsPositive() const { return DisplayedSign() == Sign::Positive; }
  bool IsNegative() const { return DisplayedSign() == Sign::Negative; }
  bool IsZero() const { return DisplayedSign() == Sign::Zero; }
  QString ResultIcon() const;

  bool IsMirrored() const { return m_IsMirrored; }
  void SetIsMirrored(bool value);
  int IconScaleX() const;
  int IconScaleY() const;

  Q_SIGNAL void ValueChanged();
  Q_SIGNAL void IsMirroredChanged();

 protected:
  GradedLabelVM(UnitAndResolutionHandler& units, Grader grader, GradePrinter gradePrinter,
                Orvo::ResultChannel resultChannel, bool isLeft);

  virtual QString DisplayedText() const = 0;
  virtual CalculationType Calculation() const = 0;
  void NotifySign();

  UnitAndResolutionHandler const& m_Units;

 private:
  Sign DisplayedSign() const;
  bool IsShaftHorizontal() const { return MeasurementType == Orvo::MeasurementType::HorizontalShaft; }

  Grader m_Grader;
  GradePrinter m_GradePrinter;
  bool m_IsLeft;
  bool m_IsMirrored = false;
  double m_RealValue = qQNaN();
  Subscription m_UnitsChanged;
};

class OffsetLabelVM : public GradedLabelVM {
  Q_OBJECT
  VIEW("Orvo/Controls/OffsetLabel.qml")

 public:
  OffsetLabelVM(UnitAndResolutionHandler& units, Grader grader, GradePrinter gradePrinter,
                Orvo::ResultChannel resultChannel)
      : GradedLabelVM(units, std::move(grader), std::move(gradePrinter), resultChannel, true) {}

 private:
  QString DisplayedText() const override;
  CalculationType Calculation() const override { return CalculationType::Offset; }
};

// An angle, shown as the gap over GapLength when that is a number.
class GapLabelVM : public GradedLabelVM {
  Q_OBJECT
  VIEW("Orvo/Controls/GapLabel.qml")
  Q_PROPERTY(double GapLength READ GapLength WRITE SetGapLength NOTIFY GapChanged)
  Q_PROPERTY(bool ShowingGap READ ShowingGap NOTIFY GapChanged)
  Q_PROPERTY(QList<double> RealValueWithGapLength READ RealValueWithGapLength NOTIFY GapChanged)

 public:
  GapLabelVM(UnitAndResolutionHandler& units, Grader grader, GradePrinter gradePrinter,
             Orvo::ResultChannel resultChannel, bool isLeft)
      : GradedLabelVM(units, std::move(grader), std::move(gradePrinter), resultChannel, isLeft) {}

  void SetRealValue(double value) override;
  double GapLength() const { return m_GapLength; }
  void SetGapLength(double length);
  bool ShowingGap() const { return !qIsNaN(m_GapLength); }
  QList<double> RealValueWithGapLength() const;

  Q_SIGNAL void GapChanged();

 private:
  QString DisplayedText() const override;
  CalculationType Calculation() const override { return ShowingGap() ? CalculationType::Gap : CalculationType::Angle; }

  double m_GapLength = qQNaN();
};

}  // namespace Kavrel::Orvo
