#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

class Lexicon;

// One tag that the filter editor offers.
class FilterItemVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED_READONLY(QString, Tag)
  NOTIFIED_READONLY(QString, ViewTag)
  NOTIFIED_READONLY(QString, Icon)
  NOTIFIED(bool, IsSelected)

 public:
  FilterItemVM(QString const& tag, Lexicon const& texts);
};

}  // namespace Kavrel::Orvo
