#include <random>

#include "platform/xml/XmlElement.h"
#include "testing/Fuzz.h"
#include "updates/bundles/GraphPackage.h"
#include "updates/bundles/RudFileProvider.h"
#include "updates/tests/BundleSigner.h"
#include "updates/tests/UpdatesFixture.h"

namespace Kavrel::Orvo {
namespace {

QString AppXml(QString const& id, QStringList const& dependencies = {}) {
  return PackageXml("Application", id, "1.0", dependencies);
}

// "B A"; what the bundle does not contain is in brackets, with its type.
QString OrderOf(QString const& packages) {
  QStringList ids;
  for (auto const& one : GetFlattenedAndCompressedPackages(SoftwareBundle::LoadRudMetaData(BundleXml(packages)))) {
    ids << (one.IsInBundle ? one.Id : '(' + one.Id + ':' + EnumName(one.Type) + ')');
  }
  return ids.join(' ');
}

TEST(PackageVersionTest, OrdersVersionsAndRefusesOtherTexts) {
  EXPECT_LT(DottedVersion("1.2"), DottedVersion("1.2.0"));
  EXPECT_LT(DottedVersion("1.9"), DottedVersion("1.10"));
  EXPECT_EQ(SemVerToVersion("1.4.0-rc2"), DottedVersion("1.4.0"));
  EXPECT_EQ(FirmwareVersion("12"), DottedVersion("12.0"));
  for (char const* const text : {"", "1", "1.2x", "1..2", "1.2.3.4.5", "1.-2", "1.99999999999", "1.2-beta"}) {
    EXPECT_THROW(DottedVersion(text), UpdateError) << text;
  }
  EXPECT_THROW(FirmwareVersion("12.0"), UpdateError);
}

TEST(SoftwareBundleTest, RefusesAnIncompleteInfoFile) {
  for (QByteArray const& text :
       {QByteArray("<Other><Metadata/><Packages/></Other>"), QByteArray("<FirmwareBundle><Packages/></FirmwareBundle>"),
        QByteArray("<FirmwareBundle><Metadata/></FirmwareBundle>"), BundleXml("").chopped(3),
        BundleXml(PackageXml("Apk", "A", "1.0"))}) {
    EXPECT_THROW(SoftwareBundle::LoadRudMetaData(text), std::runtime_error) << text.data();
  }
  auto const bare = SoftwareBundle::LoadRudMetaData(BundleXml("<Package><Id>A</Id></Package>"));
  EXPECT_EQ(bare.Packages.at(0).Type, BundlePackageType::Hardware);
}

TEST(GraphPackageTest, PutsEachPackageOnceAfterItsDependencies) {
  EXPECT_EQ(OrderOf(AppXml("A", {"R 1.0", "Q 1.0"}) + AppXml("R") + AppXml("Q")), "Q R A");
  EXPECT_EQ(OrderOf(AppXml("A", {"C 2.0"}) + AppXml("B", {"C 2.0"})), "(C:Application) B A");
  EXPECT_EQ(OrderOf(AppXml("A", {"firmware-main 12", "hardware1 1", "Firmware-x 1.0"})),
            "(Firmware-x:Application) (hardware1:Hardware) (firmware-main:Firmware) A");
  EXPECT_EQ(OrderOf(AppXml("A", {"B 1.0.0"}) + AppXml("B")), "B (B:Application) A");
  EXPECT_EQ(OrderOf(PackageXml("Application", "app1", "2.0") + PackageXml("Application", "app", "12.0")), "app app1");
  EXPECT_EQ(OrderOf(AppXml("A") + AppXml("B") + AppXml("A")), "A B");
}

TEST(GraphPackageTest, RefusesCyclesAndAmbiguousDependencies) {
  for (QString const& packages :
       {AppXml("A", {"A 1.0"}), QString(AppXml("A", {"B 1.0"}) + AppXml("B", {"A 1.0"}) + AppXml("C")),
        QString(AppXml("Root", {"A 1.0"}) + AppXml("A", {"B 1.0"}) + AppXml("B", {"A 1.0"})),
        QString(AppXml("A", {"B 1.0"}) + AppXml("B") + AppXml("B"))}) {
    EXPECT_THROW(OrderOf(packages), UpdateError) << packages.toStdString();
  }
}

// The order is defined by walking every path, which only small graphs allow.
TEST(GraphPackageTest, AgreesWithWalkingEveryPath) {
  std::mt19937 random(7);
  for (int round = 0; round < 300; ++round) {
    QStringList ids{"A", "B", "C", "D", "E", "F", "G"};
    std::map<QString, QStringList> needs;
    QStringList needed;
    for (int i = 0; i < ids.size(); ++i) {
      for (int j = i + 1; j < ids.size(); ++j) {
        if (random() % 3 == 0) needs[ids[i]] << ids[j];
      }
      std::ranges::shuffle(needs[ids[i]], random);
      needed << needs[ids[i]];
    }
    std::ranges::shuffle(ids, random);
    QStringList reversed;
    std::function<void(QString const&)> const walk = [&](QString const& id) {
      reversed.prepend(id);
      for (QString const& child : needs[id]) walk(child);
    };
    QString packages;
    for (QString const& id : ids) {
      QStringList dependencies;
      for (QString const& child : needs[id]) dependencies << child + " 1.0";
      packages += AppXml(id, dependencies);
      if (!needed.contains(id)) walk(id);
    }
    reversed.removeDuplicates();
    ASSERT_EQ(OrderOf(packages), reversed.join(' '));
  }
}

TEST(GraphPackageTest, EndsForAGraphWithCountlessPaths) {
  QString packages = AppXml("0");
  for (int i = 1; i < 3000; ++i) packages += AppXml(QString::number(i), QStringList(2, QString("%1 1.0").arg(i - 1)));
  EXPECT_TRUE(OrderOf(packages).endsWith("2998 2999"));
}

FUZZ(BundleInfoFile) {
  try {
    GetFlattenedAndCompressedPackages(SoftwareBundle::LoadRudMetaData(bytes.toByteArray()));
  } catch (XmlError const&) {
  } catch (UpdateError const&) {
  }
}

using RudFileProviderTest = UpdatesFixture;

TEST_F(RudFileProviderTest, ListsOnlyReadableBundlesThatBringSomethingNewer) {
  auto const write = [&](QString const& name, QByteArray const& infoFile, QString const& entry = "rudinfo.xml") {
    ZipWriter archive;
    archive.Add(entry, infoFile);
    archive.Write(Stick.filePath(name + ".rud"));
  };
  Host.InstalledVersions = {{"camera", "1.4.0-rc2"}};
  WriteFile(Stick.filePath("damaged.rud"), "no archive");
  write("cycle", BundleXml(AppXml("A", {"A 1.0"})));
  write("no-info", BundleXml(AppXml("A")), "other.xml");
  write("huge-info", BundleXml(AppXml("A") + QString(2 << 20, ' ')));
  write("for-a-later-app", BundleXml(AppXml("A"), "99.0"));
  write("hardware", BundleXml(PackageXml("Hardware", "H", "9")));
  for (QString const version : {"10", "11", "12"})
    write("os" + version, BundleXml(PackageXml("Firmware", "F", version)));
  for (QString const version : {"1.3.9", "1.4.0", "1.4.1"}) {
    write("camera" + version, BundleXml(PackageXml("Application", "camera", version)));
  }
  write("new-app", BundleXml(AppXml("A")), "/rudinfo.xml");

  RudFileProvider provider(Background, Storage, Host, [this] { return IsDeveloperMode; });
  EXPECT_EQ(NamesFoundBy(provider).join(' '), "camera1.4.1.rud new-app.rud os12.rud");
  IsDeveloperMode = true;
  EXPECT_EQ(NamesFoundBy(provider).join(' '), "camera1.4.0.rud camera1.4.1.rud new-app.rud os11.rud os12.rud");
}

}  // namespace
}  // namespace Kavrel::Orvo
