#pragma once

#include "gui/framework/ViewModelBase.h"
#include "programs/straightness/StraightnessContext.h"

namespace Kavrel::Orvo::Straightness {

struct ReferenceMode {
  RefMode Mode;
  char const* Label;      // text key
  char const* LongLabel;  // text key, for reports
  char const* Icon;
};
// In the order in which they are offered.
inline constexpr std::array<ReferenceMode, 6> ReferenceModes{{
    {RefMode::Raw, "Geo_ReferenceMode_Raw", "Geo_ReferenceModeLong_Raw", "Icon.Geo.ReferenceMode.Raw"},
    {RefMode::BestFitAverage, "Geo_ReferenceMode_BestFitAverage", "Geo_ReferenceModeLong_BestFitAverage",
     "Legacy.Icon.RefMode.Average"},
    {RefMode::BestFitZero, "Geo_ReferenceMode_BestFitZero", "Geo_ReferenceModeLong_BestFitZero",
     "Icon.Geo.ReferenceMode.BestFitZero"},
    {RefMode::BestFitPositive, "Geo_ReferenceMode_BestFitPositive", "Geo_ReferenceModeLong_BestFitPositive",
     "Icon.Geo.ReferenceMode.BestFitPositive"},
    {RefMode::BestFitNegative, "Geo_ReferenceMode_BestFitNegative", "Geo_ReferenceModeLong_BestFitNegative",
     "Icon.Geo.ReferenceMode.BestFitNegative"},
    {RefMode::RefPoint, "Geo_ReferenceMode_CustomRef", "Geo_ReferenceModeLong_CustomRef",
     "Icon.Geo.ReferenceMode.CustomRef"},
}};

// The choice of the reference mode. The measurement stores it.
class ReferenceModesViewModel : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(int Count READ Count CONSTANT)
  Q_PROPERTY(int SelectedIndex READ SelectedIndex NOTIFY Changed)
  Q_PROPERTY(bool CanChangeRefMode READ CanChangeRefMode NOTIFY Changed)
  // With the index of a mode.
  COMMAND(SelectCommand, [this](QVariant const& index) { m_Logic.SetReference(ReferenceModes.at(index.toInt()).Mode); })

 public:
  explicit ReferenceModesViewModel(StraightnessContext const& context);

  int Count() const { return static_cast<int>(ReferenceModes.size()); }
  Q_INVOKABLE QString Label(int index) const { return ReferenceModes.at(index).Label; }
  Q_INVOKABLE QString Icon(int index) const { return ReferenceModes.at(index).Icon; }
  int SelectedIndex() const;
  bool CanChangeRefMode() const { return m_Logic.CanChangeRefMode(); }

  Q_SIGNAL void Changed();

 private:
  StraightnessMeasurementLogic& m_Logic;
  Subscription m_DataUpdated, m_LockedChanged;
};

}  // namespace Kavrel::Orvo::Straightness
