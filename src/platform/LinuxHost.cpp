#include "platform/LinuxHost.h"

#include <QBuffer>
#include <QDesktopServices>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QImageWriter>
#include <QUrl>
#include <filesystem>

#include "platform/Files.h"
#include "platform/PictureReader.h"

namespace Kavrel::Orvo {
namespace {

constexpr double SecondsBetweenBatteryReports = 10;

// The first line of a file that the kernel makes; empty when it cannot be read.
QByteArray KernelValue(QString const& path) {
  QFile file(path);
  return file.open(QIODevice::ReadOnly) ? file.readLine().trimmed() : QByteArray();
}

}  // namespace

LinuxHost::LinuxHost(FrameLoop& loop, QString powerSupplyFolder)
    : m_Loop(loop),
      m_PowerSupplyFolder(std::move(powerSupplyFolder)),
      m_Watch(loop.Repeat([this] { ReportBattery(); }, SecondsBetweenBatteryReports)) {}

LinuxHost::~LinuxHost() { m_Loop.Cancel(m_Watch); }

bool LinuxHost::ResizeImage(QString const& path, QString const& saveToPath, int maxSize) {
  PictureReader reader(path);
  // The picture's own, whatever the file is called: a transparent PNG would be black as a JPEG.
  QByteArray const format = reader.format();
  QSize const size = reader.size();
  if (size.isValid() && std::max(size.width(), size.height()) > maxSize) {
    reader.setScaledSize(size.scaled(maxSize, maxSize, Qt::KeepAspectRatio).expandedTo(QSize(1, 1)));
  }
  QImage const image = reader.read();
  if (image.isNull()) return false;
  // In memory first: QImageWriter does not notice when the disk is too full for the end of a file.
  QBuffer encoded;
  if (!QImageWriter(&encoded, format).write(image)) return false;
  try {
    WriteFileSafely(saveToPath, encoded.data());
    return true;
  } catch (FileError const&) {
    return false;
  }
}

bool LinuxHost::Open(SharedFile const& file) {
  return QFileInfo::exists(file.Path) && QDesktopServices::openUrl(QUrl::fromLocalFile(file.Path));
}

std::optional<BatteryCharge> LinuxHost::BatteryState() const {
  int count = 0;
  int percents = 0;
  bool isDischarging = false;
  for (QString const& name : QDir(m_PowerSupplyFolder).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
    QString const supply = m_PowerSupplyFolder + '/' + name + '/';
    // A mouse or a headset reports its battery here too, with the scope "Device".
    if (KernelValue(supply + "type") != "Battery" || KernelValue(supply + "scope") == "Device") continue;
    if (KernelValue(supply + "present") == "0") continue;  // its slot is empty
    bool isNumber = false;
    int const percent = KernelValue(supply + "capacity").toInt(&isNumber);
    if (!isNumber) continue;
    ++count;
    percents += percent;
    // Of two, one often rests meanwhile: "Not charging" or "Unknown".
    isDischarging |= KernelValue(supply + "status") == "Discharging";
  }
  if (count == 0) return std::nullopt;
  return BatteryCharge{percents / count, !isDischarging};
}

std::optional<qint64> LinuxHost::FreeSpace(QString const& path) const {
  std::error_code error;
  auto const space = std::filesystem::space(QFile::encodeName(path).toStdString(), error);
  return error ? std::nullopt : std::optional(static_cast<qint64>(space.available));
}

int LinuxHost::GetMemoryInfoTotalPss() const {
  QFile file(QStringLiteral("/proc/self/smaps_rollup"));
  if (!file.open(QIODevice::ReadOnly)) return 0;
  for (QByteArray const& line : file.readAll().split('\n')) {
    if (line.startsWith("Pss:")) return line.mid(4).chopped(2).trimmed().toInt();  // "Pss:      1234 kB"
  }
  return 0;
}

QString LinuxHost::SystemProperty(QString const& name) const {
  return name == "ro.product.model" ? KernelValue("/sys/class/dmi/id/product_name") : QString();
}

void LinuxHost::ReportBattery() {
  auto const battery = BatteryState();
  if (!battery) return;
  if (m_Reported && m_Reported->Percent == battery->Percent && m_Reported->IsCharging == battery->IsCharging) return;
  m_Reported = battery;
  BatteryChanged(*battery);
}

}  // namespace Kavrel::Orvo
