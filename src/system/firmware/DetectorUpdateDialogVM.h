#pragma once

#include "gui/controls/devices/DeviceListWidgetVM.h"

namespace Kavrel::Orvo {

class DetectorUpdateFSM;
class DeviceSuperSystem;
enum class DetectorUpdateFeedback;
struct DetectorUpdateService;

// The dialog in which the user picks a detector and updates its firmware. It replaces the device slots and stops the
// polling of values. It holds devices, so its owner must destroy it before the device manager. Entered once.
class DetectorUpdateDialogVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/System/DetectorUpdateDialog.qml")
  Q_PROPERTY(Kavrel::Orvo::DeviceListWidgetVM* DeviceList READ DeviceList CONSTANT)
  NOTIFIED_READONLY(bool, EnableDetectorList, true)
  NOTIFIED_READONLY(QString, DetectorInfoText)
  NOTIFIED_READONLY(QString, SerialInfoText)
  NOTIFIED_READONLY(QString, FileInfoText)
  // Where the file comes from, and its firmware id.
  NOTIFIED_READONLY(QString, FileSourceText)
  // A file was refused, or the offered file is not newer.
  NOTIFIED_READONLY(QString, WarningText)
  NOTIFIED_READONLY(bool, UpdateAvailable)
  NOTIFIED_READONLY(bool, CanCancel)
  NOTIFIED_READONLY(bool, CanResume)
  NOTIFIED_READONLY(bool, ShowProgress)
  NOTIFIED_READONLY(bool, UpdateDone)
  NOTIFIED_READONLY(QString, ProgressInfoText)
  // ProgressInfoText describes a problem.
  NOTIFIED_READONLY(bool, HasProblem)
  NOTIFIED_READONLY(double, ProgressPercentage)
  COMMAND(PerformUpdateCommand, [this] { PerformUpdate(); })
  COMMAND(CancelUpdateCommand, [this] { CancelUpdate(); })
  COMMAND(ResumeUpdateCommand, [this] { ResumeUpdate(); })

 public:
  DetectorUpdateDialogVM(DeviceSuperSystem& devices, DetectorUpdateService const& service, Lexicon const& lexicon);
  ~DetectorUpdateDialogVM() override;

  DeviceListWidgetVM* DeviceList() { return &m_DeviceList; }

  void OnEnter() override;
  // Aborts a transfer. May be called twice.
  void OnExit() override;

 private:
  void PerformUpdate();
  void CancelUpdate();
  void ResumeUpdate();
  void OnDeviceSelected(IDevice const* device);
  void OnFeedback(DetectorUpdateFeedback feedback);
  void OnReady();
  void ShowDetector(QString const& version);
  void ShowFile();
  void ShowStage(char const* key, bool isProblem = false);
  void ShowTransfer(char const* key);
  void UpdateTransferText();

  Lexicon const& m_Lexicon;
  DeviceManager& m_DeviceManager;
  DeviceSlot& m_Slot;
  DeviceListWidgetVM m_DeviceList;
  std::unique_ptr<DetectorUpdateFSM> m_Updater;  // null after OnExit
  std::optional<std::int32_t> m_Enqueued;        // the serial number that starts when the updater is ready
  char const* m_Transfer = nullptr;              // the text of the running transfer
};

}  // namespace Kavrel::Orvo
