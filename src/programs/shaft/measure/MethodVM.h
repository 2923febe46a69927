#pragma once

#include "foundation/types/Enumerations.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {
class Lexicon;
}

namespace Kavrel::Orvo::Shaft {

// The button of one measuring method.
class MethodVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QString Name READ Name CONSTANT)
  Q_PROPERTY(QString Icon READ Icon CONSTANT)
  Q_PROPERTY(QString Text MEMBER Text CONSTANT)
  NOTIFIED(bool, IsActive)

 public:
  MethodVM(MeasurementMethod method, Lexicon const& texts);

  QString Icon() const;
  QString Name() const;

  MeasurementMethod const Method;
  QString Text;
};

}  // namespace Kavrel::Orvo::Shaft
