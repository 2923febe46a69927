#pragma once

#include <QVariantList>
#include <memory>
#include <optional>

#include "calculations/shaft/ShaftMeasurementType.h"
#include "gui/controls/results/ResultSymbols.h"
#include "gui/controls/results/ResultValues.h"
#include "gui/plot/PlotVM.h"

namespace Kavrel::Orvo {
struct ApplicationServices;
}

namespace Kavrel::Orvo::Shaft {

struct DetectorValuePairWithOffsetAngleError;
class ShaftMeasurementInstance;

// What a details popup is opened for.
struct MeasurementDetails {
  std::shared_ptr<ShaftMeasurementInstance> Item;
  // Shown in the header.
  std::optional<ResultValues> Result;
  ShaftMeasurementType Type;
  bool ShowGap;
  // The app mode is a horizontal one.
  bool Horizontal;
  bool Mirrored = false;
};

// Base of the popups that help to judge one measurement: its result, its figures of merit and graphs of its values.
// It does not keep the measurement alive, and views read only its own copies: a popup may outlive the program.
class MeasurementDetailsVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Shaft/MeasurementDetails.qml")
  Q_PROPERTY(QString Title MEMBER m_Title CONSTANT)  // a key
  Q_PROPERTY(Kavrel::Orvo::ResultValues Result READ ResultOrNone NOTIFY ResultChanged)
  Q_PROPERTY(bool HasResult READ HasResult NOTIFY ResultChanged)
  Q_PROPERTY(Kavrel::Orvo::ResultSymbols Symbols MEMBER m_Symbols CONSTANT)
  Q_PROPERTY(QStringList ResultEnds MEMBER m_ResultEnds CONSTANT)
  Q_PROPERTY(bool IsHorizontal MEMBER m_IsHorizontal CONSTANT)
  Q_PROPERTY(QStringList GraphTitles MEMBER m_GraphTitles CONSTANT)
  Q_PROPERTY(QVariantList Graphs MEMBER m_Graphs CONSTANT)
  // Maps of Label, Value, IsPercent and IsTotal.
  NOTIFIED_READONLY(QVariantList, Quality)
  // Maps of Index, Angle (degrees), OffsetError and AngleError. Empty for a sweep.
  NOTIFIED_READONLY(QVariantList, ValuesWithError)
  // The parameter is the Index of a value.
  COMMAND(
      DeleteCommand, [this](QVariant const& index) { AskToRemove(index); },
      [this](QVariant const&) { return !IsLocked(); })

 public:
  bool HasResult() const { return m_Result.has_value(); }
  void SetResult(std::optional<ResultValues> const& result);
  Q_SIGNAL void ResultChanged();

  // Calculated at each call; empty after OnExit.
  std::vector<DetectorValuePairWithOffsetAngleError> MPValues() const;

  // Stops following the measurement.
  void OnExit() override;

 protected:
  struct Figure {
    char const* Key;
    double Percent;
  };

  // Subclasses add their graphs, then call Refresh.
  MeasurementDetailsVM(ApplicationServices const& services, MeasurementDetails const& details, char const* title,
                       char const* cannotRemoveMessage = nullptr);
  void AddGraph(char const* title, PlotVM& graph);
  // Called whenever the measurement's quality changes.
  virtual void Refresh(ShaftMeasurementInstance const& item) = 0;
  // The total follows the figures.
  void ShowQuality(ShaftMeasurementInstance const& item, std::vector<Figure> const& figures,
                   std::optional<double> valuesPerSecond = {});
  // Lists the values with their errors, and draws the errors.
  void ShowErrors(PlotVM& graph);

  ApplicationServices const& m_Services;

 private:
  ResultValues ResultOrNone() const { return m_Result.value_or(ResultValues()); }
  bool IsLocked() const;
  void AskToRemove(QVariant const& index);
  void Remove(int index);

  std::weak_ptr<ShaftMeasurementInstance> m_Item;
  std::optional<ResultValues> m_Result;
  QString const m_Title;
  char const* const m_CannotRemoveMessage;
  bool const m_IsHorizontal;
  QStringList const m_ResultEnds;
  ResultSymbols const m_Symbols;
  QStringList m_GraphTitles;
  QVariantList m_Graphs;
};

// Whether the measurement's method has a details popup: sweep, uncoupled sweep and multipoint.
bool HasMeasurementDetails(ShaftMeasurementInstance const& item);
// Opens the popup for the measurement's method and ends it when it closes. Returns null for a method without one.
MeasurementDetailsVM* ShowMeasurementDetails(ApplicationServices const& services, MeasurementDetails const& details);

}  // namespace Kavrel::Orvo::Shaft
