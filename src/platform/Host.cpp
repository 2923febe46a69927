#include "platform/Host.h"

#include "platform/HostCamera.h"

namespace Kavrel::Orvo {

void Host::KavrelStartBluetooth() { Enqueue(QStringLiteral("OnBluetoothPoweredOff:")); }
bool Host::ConnectPeripheral(QString const&) { return false; }
void Host::CancelConnectPeripheral(QString const&) {}
void Host::DisconnectPeripheral(QString const&) {}
void Host::WritePeripheralData(QString const&, QByteArray const&) {}
void Host::ReadCharacteristicValue(QString const&, QString const&) {}
void Host::WriteCharacteristicValue(QString const&, QString const&, QByteArray const&) {}

QString Host::BluetoothName(QString const&) const { return {}; }
std::unique_ptr<HostSocket> Host::CreateRfcommSocket(QString const&, int) { return nullptr; }
bool Host::SetPairingConfirmation(QString const&, bool) { return false; }
void Host::SetBroadcastReceiver(std::function<void(BluetoothBroadcast const&)>) {}

std::unique_ptr<HostCamera> Host::OpenCamera(QString const&) { return nullptr; }
bool Host::ResizeImage(QString const&, QString const&, int) { return false; }
bool Host::Share(std::vector<SharedFile> const&) { return false; }
bool Host::Open(SharedFile const&) { return false; }
bool Host::ShowWebViewDialog(QString const&, int, int, int, int, bool) { return false; }
void Host::AddFile(QString const&) {}
void Host::RemoveFile(QString const&) {}

std::optional<qint64> Host::FreeSpace(QString const&) const { return std::nullopt; }
QString Host::SystemProperty(QString const&) const { return {}; }
void Host::SetOrvoRudStatusBarEnabled(bool) {}
void Host::SetDoNotDisturb(bool) {}
// A system that asks for no permission has granted all.
bool Host::HasPermission(QString const&) const { return true; }
void Host::RequestPermissions(QStringList const&, std::function<void()> const& answered) { answered(); }

void Host::RequestCameraAccess(std::function<void(bool isGranted)> const& answered) {
  static QString const camera = QStringLiteral("android.permission.CAMERA");
  if (HasPermission(camera)) return answered(true);
  RequestPermissions({camera}, [this, answered] { answered(HasPermission(camera)); });
}

QString Host::GetVersionNameForApk(QString const&) const { return {}; }
std::optional<std::map<QString, QString>> Host::GetPackageInfo(QString const&) const { return std::nullopt; }
bool Host::InstallSystemUpdateForOrvoRud(QString const&) { return false; }
bool Host::InstallApkForOrvoRud(QString const&) { return false; }

void Host::Enqueue(QString const& message) {
  {
    std::lock_guard const lock(m_Mutex);
    m_Messages.push_back(message);
  }
  m_HasMessage.notify_one();
}

QString Host::DequeueMessage(std::chrono::milliseconds wait) {
  std::unique_lock lock(m_Mutex);
  if (!m_HasMessage.wait_for(lock, wait, [this] { return !m_Messages.empty(); })) return {};
  QString message = std::move(m_Messages.front());
  m_Messages.pop_front();
  return message;
}

}  // namespace Kavrel::Orvo
