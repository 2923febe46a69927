#pragma once

#include "gui/help/ManualManager.h"
#include "gui/help/ManualWindow.h"

namespace Kavrel::Orvo {

class LayoutRootViewModel;
class ProgramHost;

// Opens the manual and the log viewer when the frame asks for them.
class HelpService {
 public:
  HelpService(FileServices const& services, LayoutRootViewModel& root, ProgramHost const& programs);

  ManualManager Manual;

 private:
  ManualWindow m_Window;
  std::vector<Subscription> m_Subscriptions;
};

}  // namespace Kavrel::Orvo
