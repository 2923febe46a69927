#pragma once

#include <map>

#include "devices/services/devices/DetectorInfo.h"

namespace Kavrel::Orvo {

// The attached files of a measurement: the path within it, such as "/Media/a.jpg", and the file on this disk.
using AttachmentMap = std::map<QString, QString>;

// What one program keeps in a measurement. Each program finds its part by the class.
struct MachinePart {
  virtual ~MachinePart() = default;

  // Keeps the set-up, and removes the readings and their files from the list.
  virtual void RemoveMeasuredData(AttachmentMap&) {}
  // The finished measurement can be changed again.
  virtual void Unlock() {}
  // What it holds was copied from a finished measurement, for another job.
  virtual void BecomeCopy() { AreValuesCopied = true; }

  // And nothing was measured since.
  bool AreValuesCopied = false;
};
void DescribeXml(XmlTable<MachinePart>& xml);
void DescribeXml(XmlTypes<MachinePart>& types);

// Base of stored records whose readings are in a data-point file.
struct DataStoragePart {
  QString DataStorage;  // the file's path within the measurement
  // The devices that its columns belong to. Grows only, since the lines written before keep their columns.
  std::vector<DetectorInfo> Detectors;
};

}  // namespace Kavrel::Orvo
