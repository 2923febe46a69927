#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// A popup of the main menu that says what the cloud service does, and leads to its settings page.
class CirranePromotionViewModel : public ViewModelBase {
  Q_OBJECT
  Q_CLASSINFO("View", "Orvo/System/CirranePromotion.qml")
  QML_ELEMENT
  QML_UNCREATABLE("The main menu shows it")
  COMMAND(OpenCirraneSettings, [this] {
    OnRequestOpenCirraneSettings();
    RequestClose();
  })

 public:
  Event<> OnRequestOpenCirraneSettings;
};

}  // namespace Kavrel::Orvo
