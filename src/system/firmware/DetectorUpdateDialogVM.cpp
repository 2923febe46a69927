/*
 * Leads the user through the firmware update of one detector. Selecting a device in the slot hands
 * its serial number to the updater, whose feedback OnFeedback turns into texts and flags for the
 * view. A device picked while the updater is busy waits in m_Enqueued until OnReady starts it.
 * OnEnter changes settings of the device manager and of Bluetooth that OnExit puts back, and a
 * null m_Updater marks the dialog as left.
 */
#include "system/firmware/DetectorUpdateDialogVM.h"

#include "devices/bus/ble/Btle.h"
#include "devices/bus/catalogue/DetectorDatabase.h"
#include "devices/services/devices/DeviceMarketInfo.h"
#include "devices/services/devices/DeviceSuperSystem.h"
#include "platform/CompositeFormat.h"
#include "updates/firmware/DetectorUpdateFSM.h"

namespace Kavrel::Orvo {
namespace {

// Configures exactly one slot, which is what makes front() valid. Demo and test devices are
// filtered out.
DeviceSlot& ConfigureUpdateSlot(DeviceManager& manager) {
  manager.Configure(DevicePriority::None,
                    {{.Name = "Device",
                      .DetectorTypes = DetectorDatabase::TypesFor(ForFirmware),
                      .Behaviour = CommonBehaviours::TurnOffLaser(),
                      .Filter = [](IDevice const& device) { return !device.IsDemo() && !device.IsTest(); }}});
  return *manager.Slots().front();
}

}  // namespace

// The slot must be configured before m_DeviceList is built on it. The order of the member
// declarations ensures this, not the order written here.
DetectorUpdateDialogVM::DetectorUpdateDialogVM(DeviceSuperSystem& devices, DetectorUpdateService const& service,
                                               Lexicon const& lexicon)
    : m_Lexicon(lexicon),
      m_DeviceManager(devices.DeviceManager),
      m_Slot(ConfigureUpdateSlot(m_DeviceManager)),
      m_DeviceList(m_DeviceManager, m_Slot, lexicon),
      m_Updater(service.GetDetectorUpdater()) {
  devices.StopMeasuring();
}

// Defined here because the header only declares DetectorUpdateFSM, and unique_ptr needs the
// complete type to delete it.
DetectorUpdateDialogVM::~DetectorUpdateDialogVM() = default;

void DetectorUpdateDialogVM::OnEnter() {
  // This flag is shared beyond the dialog, so it has to be reset in OnExit.
  Btle::IgnoreReadTimeout = true;
  m_DeviceManager.StartListing();
  m_DeviceManager.SetAutoAssign(false);
  m_DeviceList.OnEnter();
  // Runs before the subscriptions, so clearing the slot cannot come back through OnDeviceSelected
  // and cancel the updater.
  OnReady();
  WhileShown(m_Updater->UpdateFeedback, [this](DetectorUpdateFeedback feedback) { OnFeedback(feedback); });
  WhileShown(m_Updater->UpdateProgress, [this](double percent) { SetProgressPercentage(percent); });
  WhileShown(m_Slot.DeviceSelected, [this](DeviceSlot&, IDevice* device) { OnDeviceSelected(device); });
  WhileShown(m_Slot.DeviceStateChanged, [this](DeviceSlot&, IDevice&) { UpdateTransferText(); });
}

void DetectorUpdateDialogVM::OnExit() {
  // A second call ends here, since the first one has reset the updater.
  if (!m_Updater) return;
  // The handlers registered in OnEnter use m_Updater without a null check, so the base class has
  // to end them before the reset and before the slot is cleared.
  ViewModelBase::OnExit();
  m_Updater.reset();
  m_Slot.ClearSelected();  // or the next program would take it over
  m_DeviceList.OnExit();
  m_DeviceManager.SetAutoAssign(true);
  m_DeviceManager.StopListing();
  Btle::IgnoreReadTimeout = false;
}

void DetectorUpdateDialogVM::PerformUpdate() {
  if (m_Updater) m_Updater->PerformUpdate();
}

void DetectorUpdateDialogVM::CancelUpdate() {
  if (!m_Updater) return;
  m_Slot.ClearSelected();
  m_Updater->Cancel();
}

void DetectorUpdateDialogVM::ResumeUpdate() {
  if (m_Updater) m_Updater->Resume();
}

// With a ready updater the update starts at once. Otherwise the serial number is stored and the
// current run cancelled; the Init feedback then reaches OnReady, which starts the stored one. This
// happens when the user picks another detector after NoUpdateAvailable, for example. A null device
// only cancels.
void DetectorUpdateDialogVM::OnDeviceSelected(IDevice const* device) {
  if (device && m_Updater->Ready()) return m_Updater->StartUpdate(device->SerialNumber());
  if (device) m_Enqueued = device->SerialNumber();
  m_Updater->Cancel();
}

// Serves as the initial state and as the answer to Init, so it has to reset whatever the other
// stages set.
void DetectorUpdateDialogVM::OnReady() {
  SetDetectorInfoText(m_Lexicon["Settings_DetectorUpdate_SelectDetector"]);
  SetSerialInfoText({});
  SetFileInfoText({});
  SetFileSourceText({});
  SetWarningText({});
  SetProgressInfoText({});
  SetEnableDetectorList(true);
  SetUpdateAvailable(false);
  SetCanResume(false);
  SetCanCancel(false);
  SetShowProgress(false);
  SetUpdateDone(false);
  SetHasProblem(false);
  SetProgressPercentage(0);
  m_Transfer = nullptr;
  // The exchange empties m_Enqueued before the start, so a nested or later OnReady does not start
  // the same detector again. The selection is cleared only when nothing waits, as it belongs to
  // the waiting detector.
  if (auto const serial = std::exchange(m_Enqueued, std::nullopt))
    m_Updater->StartUpdate(*serial);
  else
    m_Slot.ClearSelected();
}

void DetectorUpdateDialogVM::OnFeedback(DetectorUpdateFeedback feedback) {
  using Feedback = DetectorUpdateFeedback;
  switch (feedback) {
    case Feedback::Init:
      return OnReady();
    case Feedback::Connecting:
      SetDetectorInfoText(m_Lexicon["Settings_DetectorUpdate_Connecting"]);
      SetSerialInfoText(Format(m_Lexicon["Settings_DetectorUpdate_SerialNumber"], m_Updater->Serial()));
      // The list stays locked until Init, or until one of the results that offer no update.
      SetEnableDetectorList(false);
      SetCanCancel(true);
      break;
    case Feedback::SerialRejected:
      break;
    case Feedback::Connected:
      ShowDetector(m_Updater->FWVersion());
      // From here until UserConfirmUpdate there is nothing to cancel.
      SetCanCancel(false);
      break;
    case Feedback::CannotUpdate:
    case Feedback::NoAccessCode:
    case Feedback::NoUpdateAvailable:
      SetFileInfoText(m_Lexicon[feedback == Feedback::CannotUpdate   ? "Settings_DetectorUpdate_CannotUpdate"
                                : feedback == Feedback::NoAccessCode ? "Settings_DetectorUpdate_NoAccessCode"
                                                                     : "Settings_DetectorUpdate_NoUpdateAvailable"]);
      if (m_Updater->Firmware().HasInvalidFile) SetWarningText(m_Lexicon["Settings_DetectorUpdate_InvalidFile"]);
      // Lets the user go on with another detector without closing the dialog.
      SetEnableDetectorList(true);
      break;
    case Feedback::UpdateAvailable:
      return ShowFile();
    case Feedback::UserConfirmUpdate:
      SetUpdateAvailable(true);
      SetCanCancel(true);
      break;
    case Feedback::SendingHalted:
    case Feedback::VerifyingFailed:
      ShowStage(m_Updater->CanResume() ? "Settings_DetectorUpdate_CommunicationProblem"
                                       : "Settings_DetectorUpdate_StoreError",
                true);
      // Has to follow ShowStage, which sets CanResume to false.
      SetCanResume(m_Updater->CanResume());
      break;
    case Feedback::SendingFW:
      SetUpdateAvailable(false);
      SetShowProgress(true);
      // Also clears the problem flag and the resume button when sending goes on after a halt.
      return ShowTransfer("Settings_DetectorUpdate_SendingFirmware");
    case Feedback::VerifyingFW:
      return ShowTransfer("Settings_DetectorUpdate_VerifyingFirmware");
    case Feedback::ActivatingFW:
      return ShowStage("Settings_DetectorUpdate_ActivatingFirmware");
    case Feedback::UpdateDone:
      ShowDetector(m_Updater->NewFWVersion());
      SetFileInfoText({});
      SetProgressInfoText(Format(m_Lexicon["Settings_DetectorUpdate_UpdateDone"], m_Updater->NewFWVersion()));
      SetCanCancel(false);
      SetUpdateDone(true);
      break;
    case Feedback::NoConnectResponse:
      SetDetectorInfoText({});
      return ShowStage("Settings_DetectorUpdate_NoConnectResponse", true);
    case Feedback::StoreError:
      return ShowStage("Settings_DetectorUpdate_StoreError", true);
    case Feedback::ActivateError:
      return ShowStage("Settings_DetectorUpdate_ActivateError", true);
  }
}

void DetectorUpdateDialogVM::ShowDetector(QString const& version) {
  IDevice const* const device = m_Slot.Selected();
  // Without a selected device the text stays as it was.
  if (!device) return;
  SetDetectorInfoText(Format(m_Lexicon["Settings_DetectorUpdate_FirmwareVersion"],
                             DeviceMarketInfo::GetDeviceProductName(*device, m_Lexicon), version));
}

// Firmware files have no signature, so the user confirms what is installed and where it comes from.
void DetectorUpdateDialogVM::ShowFile() {
  FoundFirmware const& firmware = m_Updater->Firmware();
  SetFileInfoText(Format(m_Lexicon["Settings_DetectorUpdate_AvailableFirmware"], m_Updater->NewFWVersion()));
  SetFileSourceText(
      Format(m_Lexicon[firmware.IsFromUsb ? "Settings_DetectorUpdate_FromUsb" : "Settings_DetectorUpdate_FromPackage"],
             m_Updater->FWId()));
  // There is room for one warning, and a file that is not newer outranks a refused one.
  if (!m_Updater->IsNewer())
    SetWarningText(m_Lexicon["Settings_DetectorUpdate_NotNewer"]);
  else if (firmware.HasInvalidFile)
    SetWarningText(m_Lexicon["Settings_DetectorUpdate_InvalidFile"]);
}

void DetectorUpdateDialogVM::ShowTransfer(char const* key) {
  ShowStage(key);
  // Set after ShowStage, which clears it. Only the pointer is kept, so the key must be a string
  // literal or live as long.
  m_Transfer = key;
  UpdateTransferText();
}

// The updater tries for minutes to connect again to a detector that is out of reach.
void DetectorUpdateDialogVM::UpdateTransferText() {
  IDevice const* const device = m_Slot.Selected();
  // State changes arrive in every stage; without a running transfer they must not overwrite its
  // text. During one, losing the connection shows the connecting text, and regaining it brings the
  // transfer text back.
  if (!m_Transfer || !device) return;
  SetProgressInfoText(
      m_Lexicon[device->State() == DetectorState::Connected ? m_Transfer : "Settings_DetectorUpdate_Connecting"]);
}

void DetectorUpdateDialogVM::ShowStage(char const* key, bool isProblem) {
  // Keeps a later change of the device state from replacing this text.
  m_Transfer = nullptr;
  SetProgressInfoText(m_Lexicon[key]);
  SetHasProblem(isProblem);
  SetCanResume(false);
}

}  // namespace Kavrel::Orvo
