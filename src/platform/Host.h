#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <variant>
#include <vector>

#include "platform/Event.h"

namespace Kavrel::Orvo {

class HostCamera;

struct CameraDescription {
  QString Name;
  bool IsFrontFacing = false;
};

struct BatteryCharge {
  int Percent = 0;
  bool IsCharging = false;  // or held full by the charger
};

struct SharedFile {
  QString Path;
  QString MimeType;
};

struct InstalledApp {
  QString PackageName;
  QString ActivityName;
  QString Name;
  QString IconPath;
};

// A serial connection to a classic Bluetooth device. Its calls block; Close ends them from another thread.
class HostSocket {
 public:
  virtual ~HostSocket() = default;
  virtual bool Connect() = 0;
  // Why Connect has failed.
  virtual bool IsPairingRefused() const { return false; }
  virtual void Close() = 0;
  // Waits for bytes and returns at most `size` of them; empty at the end of the stream.
  virtual std::optional<QByteArray> Read(qsizetype size) = 0;
  virtual bool Write(QByteArray const& data) = 0;
};

struct BluetoothAdapterState {
  enum { Off = 10, TurningOn = 11, On = 12, TurningOff = 13 };
  int State;
};
struct BluetoothPairingRequest {
  QString Address;
  int Variant;
};
using BluetoothBroadcast = std::variant<BluetoothAdapterState, BluetoothPairingRequest>;

// What the display unit's operating system does for the application. This base class offers none of it: it returns
// false or empty values, so that a caller can tell the user. A host overrides what it can do. Call it on the main
// thread, except where a group says otherwise.
class Host {
 public:
  Host() = default;
  virtual ~Host() = default;
  Host(Host const&) = delete;
  Host& operator=(Host const&) = delete;

  // Bluetooth LE, from any thread. Addresses are six two-digit groups joined by colons. Answers come through
  // DequeueMessage, each as a callback's name, a colon and its data: "OnPeripheralDiscovered:00:11:22:33:44:55AgEG".
  virtual void KavrelStartBluetooth();
  virtual void StartScanning() {}
  virtual void StopScanning() {}
  virtual bool ConnectPeripheral(QString const& address);  // true: the attempt has started
  // The text after the address in "OnPeripheralConnectFail:" when the device doesn't let itself be paired.
  static constexpr char const* PairingRefused = "pairing refused";
  virtual void CancelConnectPeripheral(QString const& address);
  virtual void DisconnectPeripheral(QString const& address);
  virtual void WritePeripheralData(QString const& address, QByteArray const& data);
  virtual void ReadCharacteristicValue(QString const& address, QString const& uuid);
  virtual void WriteCharacteristicValue(QString const& address, QString const& uuid, QByteArray const& data);
  // Waits so long for the next callback text; empty when none has come.
  QString DequeueMessage(std::chrono::milliseconds wait);

  // Classic Bluetooth, from any thread. The receiver is called on a thread of the host.
  virtual bool IsBluetoothEnabled() const { return false; }
  virtual bool EnableBluetooth() { return false; }
  virtual QString BluetoothName(QString const& address) const;
  virtual std::unique_ptr<HostSocket> CreateRfcommSocket(QString const& address, int channel);
  virtual bool SetPairingConfirmation(QString const& address, bool isConfirmed);
  virtual void SetBroadcastReceiver(std::function<void(BluetoothBroadcast const&)> receiver);

  // Pictures. What the user picks or takes is reported by the events below.
  virtual bool PickImage() { return false; }
  virtual bool LaunchPintra() { return false; }  // the camera application
  virtual std::vector<CameraDescription> Cameras() const { return {}; }
  // Null when there is no camera of that name. Its failures raise CameraErrorOccurred.
  virtual std::unique_ptr<HostCamera> OpenCamera(QString const& name);
  // Writes a copy whose longer edge has at most `maxSize` pixels. From any thread.
  virtual bool ResizeImage(QString const& path, QString const& saveToPath, int maxSize);

  // Other applications. False: nothing was shown.
  virtual bool Share(std::vector<SharedFile> const& files);
  virtual bool Open(SharedFile const& file);
  virtual bool ShowWebViewDialog(QString const& url, int x, int y, int width, int height, bool isZoomEnabled);
  virtual void CloseWebViewDialog() {}
  virtual bool GoHome() { return false; }
  // The media index, by which other applications and computers find files. From any thread.
  virtual void AddFile(QString const& path);
  virtual void RemoveFile(QString const& path);

  // The display unit
  virtual std::optional<BatteryCharge> BatteryState() const { return std::nullopt; }
  // The acceleration to the right, in g; at rest it is the tilt of the display unit, between -1 and 1. Empty without an
  // accelerometer.
  virtual std::optional<float> AccelerationX() const { return std::nullopt; }
  virtual std::optional<qint64> FreeSpace(QString const& path) const;  // bytes
  virtual int GetMemoryInfoTotalPss() const { return 0; }              // kilobytes of this process
  virtual QString SystemProperty(QString const& name) const;
  virtual void SetOrvoRudStatusBarEnabled(bool isEnabled);
  virtual bool GetDoNotDisturbStatus() const { return false; }
  virtual void SetDoNotDisturb(bool isOn);
  virtual void SetPermissionForDoNotDisturb() {}
  virtual bool HasPermission(QString const& name) const;
  // Asks the user; `answered` is called on the main thread when all of them are settled.
  virtual void RequestPermissions(QStringList const& names, std::function<void()> const& answered);
  // Asks only when the user has not granted it yet; `answered` then is called later, else at once.
  void RequestCameraAccess(std::function<void(bool isGranted)> const& answered);

  // Installed applications. From any thread.
  virtual std::vector<InstalledApp> GetActivityMeta() const { return {}; }
  virtual QString GetVersionNameForApk(QString const& packageName) const;  // empty: not installed
  // The package manager's fields by name, such as "versionCode"; empty: not installed.
  virtual std::optional<std::map<QString, QString>> GetPackageInfo(QString const& packageName) const;

  // Installing. True: it has begun; InstallationProgress and InstallationFinished follow.
  virtual bool CanInstallSoftware() const { return false; }
  virtual bool InstallSystemUpdateForOrvoRud(QString const& path);
  virtual bool InstallApkForOrvoRud(QString const& path);

  // Raised on the main thread.
  Event<BatteryCharge const&> BatteryChanged;
  Event<QString const&> KeyDown, KeyUp;                               // names of hardware keys
  Event<QString const&> ImagePicked, PhotoTaken, InfraredPhotoTaken;  // paths
  Event<QString const&> CameraErrorOccurred;
  Event<int> InstallationProgress;  // percent of a system update
  Event<int> InstallationFinished;  // of an application; 0: installed

 protected:
  // Puts a callback text in the queue, from any thread.
  void Enqueue(QString const& message);

 private:
  std::mutex m_Mutex;  // guards the queue
  std::condition_variable m_HasMessage;
  std::deque<QString> m_Messages;
};

}  // namespace Kavrel::Orvo
