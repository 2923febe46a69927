#pragma once

#include "cloud/ICirraneFacade.h"

namespace Kavrel::Orvo {

// For tests that need no cloud.
class UnpairedCirraneFacade : public ICirraneFacade {
 public:
  bool IsSetUp() const override { return false; }
  void StartAsync(bool) override {}
  Cirrane::ConnectionStatus ConnectionStatus() const override { return Cirrane::ConnectionStatus::NotConnected; }
  bool IsConnecting() const override { return false; }
  bool IsPaired() const override { return false; }
  bool IsPairingStored() const override { return true; }
  Cirrane::PairingService* PairingService() override { return nullptr; }
  void Unpair() override {}
  bool TakePairingEnd() override { return false; }
  Routine GetAccountInfoAsync(Cirrane::AccountInfo&) override { co_return; }
  std::vector<CirraneFileInfo> Files() const override { return {}; }
  void GetFileAsync(QUuid const&, QString const&, std::function<void(bool)> const& done) override { done(false); }
};

}  // namespace Kavrel::Orvo
