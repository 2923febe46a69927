#include "updates/bundles/RudPackageInstaller.h"

#include <QDir>
#include <QtEndian>

#include "updates/tests/BundleSigner.h"
#include "updates/tests/UpdatesFixture.h"

namespace Kavrel::Orvo {
namespace {

class RudPackageInstallerTest : public UpdatesFixture {
 protected:
  RudPackageInstallerTest() { Restart(Signer.PublicKey); }

  void Restart(QByteArray const& publicKey) {
    Installer.emplace(Frames, Background, Host, Folder.path(), publicKey, [this] { return IsDeveloperMode; });
    StateEvents = Installer->InstallerStateChanged.Subscribe([this](auto, auto state) { States << EnumName(state); });
    ProgressEvents = Installer->InstallerProgressChanged.Subscribe([this](int percent) { Progress << percent; });
  }
  void WriteBundle(QString const& packages, QStringList const& files = {"A.bin", "B.bin", "F.bin"}) {
    Signer.Write(Path, BundleXml(packages), files);
  }
  ISoftwarePackageInstaller::Handler Done() {
    Result.clear();
    return [this](SoftwareInstallationResult result) { Result = EnumName(result); };
  }
  void Start() { Installer->InstallAsync({"", Path, "", ""}, Cancellation.get_token(), Done()); }
  // The content of the file that the host is asked to install next; empty when the installation ends first.
  QString NextFile() {
    QStringList calls;
    Until([&] { return !(calls = Host.TakeCalls()).isEmpty() || !Result.isEmpty(); });
    if (calls.isEmpty()) return {};
    QString const content = ReadFile(calls.first().section(' ', 1), 100);
    EXPECT_EQ(calls.first().startsWith("InstallSystemUpdate"), content == "F.bin");
    return content;
  }
  // Installs each application as version 2.0. Returns the files and the result.
  QString Finish(int status = 0) {
    QStringList steps;
    for (QString file; !(file = NextFile()).isEmpty();) {
      steps << file;
      if (status == 0) Host.InstalledVersions[file.section('.', 0, 0)] = "2.0";
      Host.InstallationFinished(status);
    }
    return (steps << Result).join(' ');
  }
  QString Install(int status = 0) {
    Start();
    return Finish(status);
  }
  QString Resume() {
    Restart(Signer.PublicKey);
    Installer->ResumeInstallationAsync(Done());
    return Finish();
  }
  void InstallFirmwareOfBundleWithApps() {
    WriteBundle(PackageXml("Firmware", "F", "12") + PackageXml("Application", "A", "2.0", {"F 12"}));
    Start();
    ASSERT_EQ(NextFile(), "F.bin");
    Progress.clear();
    for (int const percent : {10, 5, 20, 100}) Host.InstallationProgress(percent);
    ASSERT_EQ(Finish(), "Success");
    Host.SystemProperties["ro.amobile.software.version"] = "V12.0.0";
  }
  // Changes the size that the bundle's last entry claims to have.
  void ClaimSize(quint32 size) {
    QByteArray bytes = ReadFile(Path, 1 << 20);
    qToLittleEndian(size, bytes.data() + bytes.lastIndexOf("PK\1\2") + 24);
    WriteFile(Path, bytes);
    Signer.Sign(Path);
  }

  BundleSigner const Signer;
  QString const Path = Stick.filePath("Update.rud");
  QString const Work = Folder.filePath("rudupdate");
  QString const TwoApps = PackageXml("Application", "A", "2.0", {"B 2.0"}) + PackageXml("Application", "B", "2.0");
  std::optional<RudPackageInstaller> Installer;
  std::stop_source Cancellation;
  QString Result;
  QStringList States;
  QList<int> Progress;
  Subscription StateEvents, ProgressEvents;
};

TEST_F(RudPackageInstallerTest, InstallsNewerApplicationsAfterTheirDependencies) {
  WriteBundle(PackageXml("Firmware", "F", "11") + TwoApps);
  EXPECT_EQ(Install(7), "B.bin AppInstallationFailed");
  States.clear();
  EXPECT_EQ(Install(), "B.bin A.bin Success");
  EXPECT_EQ(States.join(' '), "CopyingFilesInProgress SystemUpdateInProgress Ready");
  EXPECT_FALSE(QFileInfo(Work).permissions() & (QFile::ReadGroup | QFile::ReadOther | QFile::ExeOther));
  EXPECT_EQ(Resume(), "AlreadyInstalled");

  WriteBundle(TwoApps);
  Host.InstalledVersions = {{"A", "1.9"}, {"B", "2.0-beta"}};
  EXPECT_EQ(Install(), "A.bin Success");
  IsDeveloperMode = true;
  EXPECT_EQ(Install(), "B.bin A.bin Success");
}

TEST_F(RudPackageInstallerTest, ResumesWithTheSignedFilesAfterASystemUpdate) {
  EXPECT_EQ(Resume(), "NothingToInstall");
  InstallFirmwareOfBundleWithApps();
  EXPECT_EQ(Progress, QList({10, 20, 100}));
  QFile::remove(Path);
  WriteFile(Work + "/A.bin", "planted");
  ASSERT_TRUE(QDir().rename(Work, Folder.filePath("orvorudupdate")));
  EXPECT_EQ(Resume(), "A.bin Success");
  EXPECT_EQ(Resume(), "AlreadyInstalled");
}

TEST_F(RudPackageInstallerTest, DoesNotResumeWithAChangedBundle) {
  InstallFirmwareOfBundleWithApps();
  BundleSigner().Write(Work + "/Update.rud", BundleXml(TwoApps), {"A.bin", "B.bin"});
  EXPECT_EQ(Resume(), "SignatureCheckFailed");
  EXPECT_EQ(Resume(), "NothingToInstall");
}

TEST_F(RudPackageInstallerTest, UnpacksNothingWithoutTheRightSignature) {
  IsDeveloperMode = true;
  std::vector<std::function<void()>> const faults{
      [&] { QFile::remove(Path + ".sig"); }, [&] { WriteFile(Path + ".sig", ""); }, [&] { BundleSigner().Sign(Path); },
      [&] { WriteFile(Path, ReadFile(Path, 1 << 20) + ' '); }, [&] { Restart({}); }};
  for (auto const& fault : faults) {
    WriteBundle(TwoApps);
    fault();
    EXPECT_EQ(Install(), "SignatureCheckFailed");
    EXPECT_FALSE(QFile::exists(Work + "/A.bin"));
  }
}

TEST_F(RudPackageInstallerTest, RefusesBundlesThatAreWrong) {
  WriteFile(Folder.filePath("outside.bin"), "outside");
  std::vector<std::pair<QString, QString>> const cases{
      {PackageXml("Firmware", "F", "12") + PackageXml("Firmware", "G", "13"), "BundleInstallationFailed"},
      {PackageXml("Application", "A", "2.0", {"A 2.0"}), "BundleInstallationFailed"},
      {PackageXml("Application", "A", "2.0", {"firmware-main 12"}), "DependencyMissing"},
      {PackageXml("Application", "A", "2.0", {"firmware-main 11", "hardware 99"}), "A.bin Success"},
      {PackageXml("Application", "Missing", "2.0"), "BundleConfigurationError"},
      {PackageXml("Application", "../outside", "2.0"), "BundleConfigurationError"},
      {PackageXml("Firmware", Folder.filePath("outside"), "12"), "BundleConfigurationError"}};
  for (auto const& [packages, outcome] : cases) {
    WriteBundle(packages);
    EXPECT_EQ(Install(), outcome) << packages.toStdString();
  }
  Signer.Write(Path, {}, {"A.bin"});
  EXPECT_EQ(Install(), "BundleConfigurationError");
  WriteBundle(TwoApps, {"A.bin", "B.bin", "x/../../escaped"});
  EXPECT_EQ(Install(), "BundleInstallationFailed");
  EXPECT_FALSE(QFile::exists(Folder.filePath("escaped")));
  QFile::remove(Path);
  EXPECT_EQ(Install(), "CopyingFileFailed");
}

TEST_F(RudPackageInstallerTest, UnpacksNoMoreThanFitsAndThanTheArchiveClaims) {
  WriteBundle(TwoApps);
  ClaimSize(4'000'000'000);
  EXPECT_EQ(Install(), "DiskSpaceCheckFailed");
  ClaimSize(2);
  EXPECT_EQ(Install(), "CopyingFileFailed");
  EXPECT_EQ(Resume(), "NothingToInstall");
}

TEST_F(RudPackageInstallerTest, NeedsBatteryAndSpace) {
  WriteBundle(TwoApps);
  Host.BatteryAnswer.reset();
  EXPECT_EQ(Install(), "BatteryCheckFailed");
  Host.BatteryAnswer = BatteryCharge{39};
  EXPECT_EQ(Install(), "BatteryCheckFailed");
  Host.BatteryAnswer = BatteryCharge{40};
  Host.FreeSpaceAnswer = 2'047'999'999;
  EXPECT_EQ(Install(), "DiskSpaceCheckFailed");
  Host.FreeSpaceAnswer = 2'048'000'000;
  EXPECT_EQ(Install(), "B.bin A.bin Success");
}

TEST_F(RudPackageInstallerTest, CopiesInBlocksRefusesASecondRunAndCanBeCancelled) {
  WriteFile(Path, QByteArray(30 << 20, 'x'));
  Start();
  QStringList second;
  auto const note = [&](SoftwareInstallationResult result) { second << EnumName(result); };
  Installer->InstallAsync({}, {}, note);
  Installer->ResumeInstallationAsync(note);
  EXPECT_EQ(second, QStringList(2, "InstallerBusy"));
  Finish();
  EXPECT_EQ(Progress, QList({66, 100}));

  // During the copy, and after its last block.
  Subscription const cancel = Installer->InstallerProgressChanged.Subscribe([&](int) { Cancellation.request_stop(); });
  States.clear();
  EXPECT_EQ(Install(), "Cancelled");
  EXPECT_EQ(Progress.last(), 66);
  EXPECT_EQ(States.join(' '), "CopyingFilesInProgress Ready");
  Cancellation = {};
  WriteBundle(TwoApps);
  EXPECT_EQ(Install(), "Cancelled");
  EXPECT_EQ(Resume(), "NothingToInstall");
}

TEST_F(RudPackageInstallerTest, GivesUpWhenTheHostStaysSilent) {
  WriteBundle(PackageXml("Firmware", "F", "12"));
  Start();
  NextFile();
  Pass(59);
  EXPECT_EQ(Result, "");
  Pass(2);
  EXPECT_EQ(Result, "BundleInstallationFailed");

  Start();
  NextFile();
  Host.InstallationProgress(0);
  Pass(600);
  Host.InstallationProgress(100);
  EXPECT_EQ(Finish(), "Success");

  WriteBundle(TwoApps);
  Start();
  NextFile();
  Pass(3600);
  EXPECT_EQ(Result, "AppInstallationFailed");
  Host.IsAvailable = false;
  EXPECT_EQ(Install(), "B.bin AppInstallationFailed");
}

}  // namespace
}  // namespace Kavrel::Orvo
