#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// A popup of the main menu that says what the cloud service does, and leads to its settings page.
class CirranePromotionViewModel : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/System/CirranePromotion.qml")
  COMMAND(OpenCirraneSettings, [this] {
    OnRequestOpenCirraneSettings();
    RequestClose();
  })

 public:
  Event<> OnRequestOpenCirraneSettings;
};

}  // namespace Kavrel::Orvo
