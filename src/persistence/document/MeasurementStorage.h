#pragma once

#include <QStringList>

#include "foundation/types/Enumerations.h"
#include "persistence/document/MachinePart.h"

namespace Kavrel::Orvo {

// The document of a measurement. Its parts are shared, not copied.
struct MeasurementStorage {
  // The placeholder for a name that the user has not given yet.
  static inline QString const NoValueString = QStringLiteral("---");
  static inline QString const NoSimulatedUnits = QStringLiteral("none");

  std::vector<std::shared_ptr<MachinePart>> MachineParts;
  QString Name;
  std::optional<QDateTime> Timestamp;  // when it was finished
  ProgramType Type = ProgramType::Shaft;
  QString VersionID;  // of the application that wrote it last
  QString OperatorName;
  QString CompanyName;
  AttachmentMap Externals;
  QStringList MediaRefs;  // the photos, by their paths within the measurement
  QString Notes;
  QStringList ReportRefs;  // the pictures chosen for the report
  bool HidePhotos = false;
  QString ReportLayout;  // file name of the report template; empty: the one of the settings
  QUuid MeasurementId = QUuid::createUuid();
  // The serial numbers of its simulated units, after NoSimulatedUnits; empty in files of earlier versions.
  QString SimulatedUnits;
  // The point that the user works on, in the program's own form; empty: none is chosen.
  QString ActivePoint;
};
void DescribeXml(XmlTable<MeasurementStorage>& xml);

}  // namespace Kavrel::Orvo
