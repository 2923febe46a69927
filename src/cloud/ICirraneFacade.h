#pragma once

#include <QUuid>
#include <vector>

#include "persistence/files/FileMeta.h"
#include "platform/Event.h"
#include "platform/Routine.h"

namespace Kavrel::Orvo {

// A file that is stored in the cloud service. All of it is outside input.
struct CirraneFileInfo {
  QUuid Id;
  QString Name;
  QDateTime CreateDate;
  CloudTags Tags;
  QString ApplicationType{};
  QUuid ClientId{};
  qint64 Size = 0;
  QByteArray ContentHash{};  // MD5 in Base64
};

namespace Cirrane {

class PairingService;
struct AccountInfo;

enum class ConnectionStatus { NotConnected, Connected, Authorized };

// The company that the display unit is paired with. Empty until the first authorisation and after unpairing.
struct Organization {
  void SetName(QString const& name) {
    if (std::exchange(Name, name) != name) NameChanged();
  }

  QUuid Id;
  QString Key;
  QString Name;
  Event<> NameChanged;
};

}  // namespace Cirrane

// What the screens need of the cloud service. Main thread; no call waits for the network.
class ICirraneFacade {
 public:
  virtual ~ICirraneFacade() = default;

  // False while the installation names no endpoint. Nothing is sent then.
  virtual bool IsSetUp() const = 0;
  // Connects when paired or forced, and from then on reconnects whenever the connection is lost.
  virtual void StartAsync(bool forceStart) = 0;
  virtual Cirrane::ConnectionStatus ConnectionStatus() const = 0;
  // From StartAsync until its first attempt has ended.
  virtual bool IsConnecting() const = 0;

  virtual bool IsPaired() const = 0;
  // False when the token could not be written: the pairing then lasts until the application ends.
  virtual bool IsPairingStored() const = 0;
  // Null until started. The facade stores the token that a pairing run gets.
  virtual Cirrane::PairingService* PairingService() = 0;
  virtual void Unpair() = 0;
  // Whether the service has ended the pairing since the last call, also before a restart. Not after Unpair.
  virtual bool TakePairingEnd() = 0;
  // Throws when not connected or refused.
  virtual Routine GetAccountInfoAsync(Cirrane::AccountInfo& account) = 0;

  // Empty while not connected.
  virtual std::vector<CirraneFileInfo> Files() const = 0;
  // The destination must be in or below the measurements or media folder. It is replaced only by a complete download,
  // which is not uploaded again.
  virtual void GetFileAsync(QUuid const& fileId, QString const& destinationPath,
                            std::function<void(bool isDownloaded)> const& done) = 0;

  Cirrane::Organization Organization;
  // Also raised when IsConnecting ends.
  Event<> ConnectionStatusChanged;
  Event<> PairingStatusChanged;
  Event<> FilesChanged;
};

}  // namespace Kavrel::Orvo
