#include "persistence/session/Session.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

#include "foundation/VersionInfo.h"
#include "foundation/types/ProgramTypeExtensions.h"
#include "persistence/document/HorizontalShaftPart.h"
#include "persistence/document/PulvoPart.h"
#include "persistence/files/FileNames.h"
#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {
namespace {

QString const NameAndDateSeparator = QStringLiteral(" - ");
// Files of earlier versions do not say which units were simulated.
QString const EarlierSimulatedUnits = QStringLiteral("11111 22222 33333 44444 31415 1 17181 999994");

// The time that the application has appended to a name, in any of the date and time formats.
QRegularExpression const& AppendedTime() {
  static QRegularExpression const time(" - (\\d{8}|\\d+[-_]\\d+[-_]\\d+) \\d+_\\d+( [AP]M)?$");
  return time;
}

// No two sessions share a folder, also when the clock was set back.
QString NewSessionFolder(QString const& dataFolder, ProgramType program) {
  QDateTime created = QDateTime::currentDateTime();
  while (true) {
    QString const time = created.toString("yyyy-MM-dd HHmmsszzz");
    QString const folder = dataFolder + "/Sessions/" + EnumName(program) + '_' + time;
    if (!QFileInfo::exists(folder)) return folder;
    created = created.addMSecs(1);
  }
}

}  // namespace

Session::Session(QString const& dataFolder, SettingsManager const& settings, Lexicon const& texts,
                 MeasurementStorage measurement, MeasurementMeta meta)
    : Measurement(std::move(measurement)),
      Meta(std::move(meta)),
      m_Settings(settings),
      m_Texts(texts),
      m_Folder(NewSessionFolder(dataFolder, Measurement.Type)) {
  UpdateVersionID();
  QString const tag = ToTag(Measurement.Type);
  if (!Meta.Tags.contains(tag)) Meta.Tags << tag;
}

bool Session::IsSimulatedUnit(std::int32_t serialNumber) const {
  QString const& units = Measurement.SimulatedUnits;
  return (units.isEmpty() ? EarlierSimulatedUnits : units).split(' ').contains(QString::number(serialNumber));
}

void Session::AddSimulatedUnit(std::int32_t serialNumber) {
  QString& units = Measurement.SimulatedUnits;
  if (IsSimulatedUnit(serialNumber)) return;
  units = (units.isEmpty() ? EarlierSimulatedUnits : units) + ' ' + QString::number(serialNumber);
}

bool Session::OffersNewCheck() const { return HasPart<HorizontalShaftPart>() || HasPart<PulvoPart>(); }

void Session::SetNotes(QString const& notes) {
  if (notes == Measurement.Notes) return;
  Measurement.Notes = notes;
  SessionChanged();
}

QString Session::TimeText(QDateTime const& time) const {
  return FormatArgument(time).ToText(m_Settings.DateFormat()) + ' ' +
         FormatArgument(time).ToText(m_Settings.TimeFormat());
}

QString Session::NameWithTime(QString const& name, QDateTime const& time) const {
  return ReplaceIllegalCharacters(name + NameAndDateSeparator + TimeText(time), "_");
}

QString Session::StandardizedName(QDateTime const& time) const {
  return m_Texts[EnumName(ProgramType())] + NameAndDateSeparator + TimeText(time);
}

QString Session::StandardizedFileName(QDateTime const& time) const {
  return ReplaceIllegalCharacters(StandardizedName(time), "_");
}

QString Session::GivenName() const { return QString(Name()).remove(AppendedTime()); }

bool Session::HasOwnName() const {
  QStringList const others{QString(), MeasurementStorage::NoValueString, m_Texts[EnumName(ProgramType())]};
  return !others.contains(GivenName());
}

QString Session::ProposedName(QDateTime const& time) const {
  if (Name().isEmpty() || Name() == MeasurementStorage::NoValueString) return StandardizedFileName(time);
  if (HasTimestamp() && !Name().contains(AppendedTime())) return Name();
  // Only a time that the application appended is replaced: "Pump - North" stays whole.
  return NameWithTime(GivenName(), time);
}

void Session::SetNameAndTime(QString const& name, QDateTime const& time) {
  Measurement.Name = name;
  Measurement.Timestamp = time;
}

void Session::Unlock() {
  IsLocked = false;
  Measurement.Timestamp.reset();
  for (auto const& part : Measurement.MachineParts) part->Unlock();
}

void Session::UpdateVersionID() { Measurement.VersionID = VersionInfo::BundleVersionName(); }

}  // namespace Kavrel::Orvo
