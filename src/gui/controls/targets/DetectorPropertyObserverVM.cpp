#include "gui/controls/targets/DetectorPropertyObserverVM.h"

#include "devices/services/detectors/PsdDetectorModel.h"
#include "foundation/texts/Lexicon.h"
#include "platform/CompositeFormat.h"
#include "platform/EnumName.h"

namespace Kavrel::Orvo {

DetectorPropertyObserverVM::DetectorPropertyObserverVM(DeviceSlot* slot, QString property,
                                                       ITargetOffsetProvider* offsetProvider, Lexicon const& lexicon)
    : TargetVM(lexicon), m_Property(std::move(property)) {
  connect(this, &DetectorPropertyObserverVM::LabelChannelChanged, this, &DetectorPropertyObserverVM::UpdateLabel);
  SetOffsetProvider(offsetProvider);
  SetSlot(slot);
}

void DetectorPropertyObserverVM::OnCurrentValueChanged() {
  PsdDetectorModel const* const detector = PsdModel();
  if (!detector) return SetValue(NoValue);
  SetValue(detector->DataView.DoubleProperties().value(m_Property, NoValue) -
           Offset(detector->SerialNumber(), m_Property));
}

void DetectorPropertyObserverVM::UpdateLabel() {
  if (!Model()) return SetLabelLong(LabelChannel());
  QString const channel = Model()->LaserType() == Orvo::LaserType::PointDualAxis ? " - " + LabelChannel() : QString();
  SetLabelLong(Format(u"{0} ({1}){2}", SerialNumber(), Texts["Detector_" + EnumName(Model()->Type())], channel));
}

}  // namespace Kavrel::Orvo
