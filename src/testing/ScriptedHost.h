#pragma once

#include <atomic>
#include <map>

#include "platform/Host.h"
#include "platform/HostCamera.h"

namespace Kavrel::Orvo {

// A host for tests: it records each call with its arguments, returns what the test has set, and delivers the callbacks
// that the test queues. A test that needs a device with its own behaviour derives from it.
class ScriptedHost : public Host {
 public:
  using Host::Enqueue;

  // "ConnectPeripheral 00:11:22:33:44:55", in order, from all threads; empty afterwards.
  QStringList TakeCalls() {
    std::lock_guard const lock(m_Mutex);
    return std::exchange(m_Calls, {});
  }

  // Answer of every call that says whether it can be done.
  std::atomic<bool> IsAvailable = true;
  std::optional<BatteryCharge> BatteryAnswer;
  std::optional<qint64> FreeSpaceAnswer;
  std::map<QString, QString> SystemProperties;
  std::map<QString, QString> InstalledVersions;
  std::vector<InstalledApp> Apps;
  bool CanInstall = false;
  QStringList MissingPermissions;  // granted when asked for, unless IsAvailable is false
  bool HasCameraApplication = false;
  std::vector<CameraDescription> CameraList{{"Rear"}};
  std::optional<CameraFrame> InFrontOfCamera;  // a playing camera delivers it as a new frame whenever it is asked

  void KavrelStartBluetooth() override { Note({"KavrelStartBluetooth"}); }
  void StartScanning() override { Note({"StartScanning"}); }
  void StopScanning() override { Note({"StopScanning"}); }
  bool ConnectPeripheral(QString const& address) override { return Note({"ConnectPeripheral", address}); }
  void CancelConnectPeripheral(QString const& address) override { Note({"CancelConnectPeripheral", address}); }
  void DisconnectPeripheral(QString const& address) override { Note({"DisconnectPeripheral", address}); }
  void WritePeripheralData(QString const& address, QByteArray const& data) override {
    Note({"WritePeripheralData", address, data.toHex()});
  }
  void ReadCharacteristicValue(QString const& address, QString const& uuid) override {
    Note({"ReadCharacteristicValue", address, uuid});
  }
  void WriteCharacteristicValue(QString const& address, QString const& uuid, QByteArray const& data) override {
    Note({"WriteCharacteristicValue", address, uuid, data.toHex()});
  }

  bool IsBluetoothEnabled() const override { return IsAvailable; }
  bool EnableBluetooth() override { return Note({"EnableBluetooth"}); }
  bool SetPairingConfirmation(QString const& address, bool isConfirmed) override {
    return Note({"SetPairingConfirmation", address, isConfirmed ? "true" : "false"});
  }

  bool PickImage() override { return Note({"PickImage"}); }
  bool LaunchPintra() override { return Note({"LaunchPintra"}) && HasCameraApplication; }
  std::vector<CameraDescription> Cameras() const override { return CameraList; }
  std::unique_ptr<HostCamera> OpenCamera(QString const& name) override {
    return Note({"OpenCamera", name}) ? std::make_unique<ScriptedCamera>(InFrontOfCamera, m_PlayingCameras) : nullptr;
  }
  bool IsCameraPlaying() const { return m_PlayingCameras.use_count() > 1; }
  bool ResizeImage(QString const& path, QString const& saveToPath, int maxSize) override {
    return Note({"ResizeImage", path, saveToPath, QString::number(maxSize)});
  }
  bool Share(std::vector<SharedFile> const& files) override {
    QStringList call("Share");
    for (auto const& file : files) call << file.Path;
    return Note(call);
  }
  bool Open(SharedFile const& file) override { return Note({"Open", file.Path}); }
  bool ShowWebViewDialog(QString const& url, int, int, int, int, bool) override {
    return Note({"ShowWebViewDialog", url});
  }
  void CloseWebViewDialog() override { Note({"CloseWebViewDialog"}); }
  bool GoHome() override { return Note({"GoHome"}); }
  void AddFile(QString const& path) override { Note({"AddFile", path}); }
  void RemoveFile(QString const& path) override { Note({"RemoveFile", path}); }

  std::optional<BatteryCharge> BatteryState() const override { return BatteryAnswer; }
  std::optional<qint64> FreeSpace(QString const&) const override { return FreeSpaceAnswer; }
  QString SystemProperty(QString const& name) const override { return Answer(SystemProperties, name); }
  QString GetVersionNameForApk(QString const& packageName) const override {
    return Answer(InstalledVersions, packageName);
  }
  bool HasPermission(QString const& name) const override { return !MissingPermissions.contains(name); }
  void RequestPermissions(QStringList const& names, std::function<void()> const& answered) override {
    if (Note(QStringList("RequestPermissions") + names)) {
      for (auto const& name : names) MissingPermissions.removeAll(name);
    }
    answered();
  }
  std::vector<InstalledApp> GetActivityMeta() const override { return Apps; }
  bool CanInstallSoftware() const override { return CanInstall; }
  bool InstallSystemUpdateForOrvoRud(QString const& path) override {
    return Note({"InstallSystemUpdateForOrvoRud", path});
  }
  bool InstallApkForOrvoRud(QString const& path) override { return Note({"InstallApkForOrvoRud", path}); }

 protected:
  bool Note(QStringList const& call) {
    std::lock_guard const lock(m_Mutex);
    m_Calls << call.join(' ');
    return IsAvailable;
  }

 private:
  // It may outlive the host, but must not be asked for frames then.
  class ScriptedCamera : public HostCamera {
   public:
    ScriptedCamera(std::optional<CameraFrame> const& frame, std::weak_ptr<int> playing)
        : m_Frame(frame), m_Counter(std::move(playing)) {}
    void Play(QSize const&, int) override { m_Playing = m_Counter.lock(); }
    void Stop() override { m_Playing.reset(); }
    std::optional<CameraFrame> TakeFrame() override { return m_Playing ? m_Frame : std::nullopt; }

   private:
    std::optional<CameraFrame> const& m_Frame;
    std::weak_ptr<int> m_Counter;
    std::shared_ptr<int> m_Playing;
  };

  static QString Answer(std::map<QString, QString> const& answers, QString const& name) {
    auto const found = answers.find(name);
    return found != answers.end() ? found->second : QString();
  }

  std::mutex m_Mutex;
  QStringList m_Calls;
  std::shared_ptr<int> m_PlayingCameras = std::make_shared<int>();  // each playing camera holds a reference
};

}  // namespace Kavrel::Orvo
