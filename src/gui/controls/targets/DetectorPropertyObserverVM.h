// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include "gui/controls/targets/TargetVM.h"

namespace Kavrel::Orvo {

// One named value of the detector in a slot, less the program's offset.
class DetectorPropertyObserverVM : public TargetVM {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED_READONLY(double, Value, NoValue)
  // Such as "Horizontal".
  NOTIFIED(QString, LabelChannel)
  Q_PROPERTY(QString LabelShort READ LabelShort NOTIFY LabelChannelChanged)
  NOTIFIED_READONLY(QString, LabelLong)

 public:
  DetectorPropertyObserverVM(DeviceSlot* slot, QString property, ITargetOffsetProvider* offsetProvider,
                             Lexicon const& lexicon);

  QString LabelShort() const { return LabelChannel().left(1); }

 private:
  void OnCurrentValueChanged() override;
  void OnModelChanged() override { UpdateLabel(); }
  void UpdateLabel();

  QString const m_Property;
};

}  // namespace Kavrel::Orvo
