#pragma once

#include "reports/ReportTags.h"

namespace Kavrel::Orvo {

// What a report is made from: a program's view of its data for templates. Lives on the main thread, for one report.
class IReportVM {
 public:
  virtual ~IReportVM() = default;

  // These become properties of the saved files, too.
  virtual QString FileName() const = 0;
  virtual QString Operator() const = 0;
  virtual QString Company() const = 0;
  virtual QString Fileprog() const = 0;

  virtual void DeclareTags(ReportTags& tags) = 0;
};

}  // namespace Kavrel::Orvo
