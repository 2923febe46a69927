#pragma once

#include <QTemporaryDir>

#include "platform/Zip.h"
#include "testing/OutputOf.h"

namespace Kavrel::Orvo {

// A package of the info file, whose file is "<id>.bin". Dependencies are written as "id version".
inline QString PackageXml(QString const& type, QString const& id, QString const& version,
                          QStringList const& dependencies = {}) {
  QString needs;
  for (QString const& one : dependencies) {
    needs += QString("<Dependency Id='%1' Version='%2'/>").arg(one.section(' ', 0, 0), one.section(' ', 1));
  }
  return QString(
             "<Package><Id>%1</Id><Version>%2</Version><Type>%3</Type><Location>%1.bin</Location>"
             "<Dependencies>%4</Dependencies></Package>")
      .arg(id, version, type, needs);
}

inline QByteArray BundleXml(QString const& packages, QString const& minClientVersion = "1.0") {
  return QString(
             "<FirmwareBundle version='1'><Metadata MinClientVersion='%1'/><Packages>%2</Packages></FirmwareBundle>")
      .arg(minClientVersion, packages)
      .toUtf8();
}

// Makes bundles as the maker does, with a key pair of its own and the openssl program.
class BundleSigner {
 public:
  BundleSigner() {
    OutputOf("openssl", {"genpkey", "-algorithm", "EC", "-pkeyopt", "ec_paramgen_curve:P-256", "-out", m_Key});
    PublicKey = OutputOf("openssl", {"pkey", "-in", m_Key, "-pubout"}).toLatin1();
  }

  void Sign(QString const& path) const {
    OutputOf("openssl", {"dgst", "-sha256", "-sign", m_Key, "-out", path + ".sig", path});
  }
  // Each file holds its own name.
  void Write(QString const& path, QByteArray const& infoFile, QStringList const& files) const {
    ZipWriter archive;
    if (!infoFile.isEmpty()) archive.Add("rudinfo.xml", infoFile);
    for (QString const& name : files) archive.Add(name, name.toUtf8());
    archive.Write(path);
    Sign(path);
  }

  QByteArray PublicKey;

 private:
  QTemporaryDir m_Folder;
  QString const m_Key = m_Folder.filePath("private.pem");
};

}  // namespace Kavrel::Orvo
