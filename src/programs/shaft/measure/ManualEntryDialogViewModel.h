#pragma once

#include <optional>

#include "gui/controls/results/IconSelector.h"
#include "gui/dialogs/input/InputFieldVM.h"
#include "gui/framework/ObjectListModel.h"

namespace Kavrel::Orvo {
class Lexicon;
struct ManualEntryValue;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

class ShaftCoupling;

// One of the four fields, with the picture of what its sign means.
class ManualEntryFieldVM : public InputFieldVM {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(QString, Icon)
  NOTIFIED(int, IconScaleX, 1)
  NOTIFIED(int, IconScaleY, 1)

 public:
  // An empty field counts as 0.
  double Value() const { return IsEmpty() ? 0 : RealValue(); }
};

// A coupling result that is typed in. The fields take it in the form in which the coupling's results are shown: offset
// and angle or the two angles of a spacer shaft, with gaps in place of angles when gaps are shown.
class ManualEntryDialogViewModel : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Shaft/ManualEntryDialog.qml")
  NOTIFIED_READONLY(QString, HeaderText)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Fields READ GetFields CONSTANT)
  // Not for a spacer shaft.
  Q_PROPERTY(bool HasOffsets READ HasOffsets CONSTANT)
  // Not while all fields are empty: that would store a perfect alignment.
  COMMAND(
      AddManualEntryCommand, [this] { Accept(); }, [this] { return HasInput(); })

 public:
  // In system units, for every field.
  static constexpr double Limit = 40;

  ManualEntryDialogViewModel(ShaftCoupling const& coupling, bool showGap, bool isMirrored,
                             std::optional<ManualEntryValue> const& initial, Lexicon const& texts);

  bool HasOffsets() const { return m_MeasurementType != ShaftMeasurementType::AngleAngle; }

  // V1, V2, H1, H2.
  ObjectListModel<ManualEntryFieldVM> Fields;
  // With offsets and angles, whatever the form of the fields. The dialog then closes.
  Event<ManualEntryValue const&> Accepted;

 private:
  ObjectListModelBase* GetFields() { return &Fields; }
  void AddField(bool isVertical, bool isLeft, bool isMirrored, Lexicon const& texts);
  bool HasInput() const;
  void Accept();

  ShaftMeasurementType m_MeasurementType;
  double m_DistanceAB;
  // What an angle is multiplied by in its field: the diameter while gaps are shown, or else 1.
  double m_AngleFactor = 1;
  bool m_ShowGap;
  std::vector<Subscription> m_FieldChanges;
};

}  // namespace Kavrel::Orvo::Shaft
