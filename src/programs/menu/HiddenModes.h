#pragma once

#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo::Menu {

// Opens the modes for developers, for the maker's service and for unfinished features: five quick taps on the menu's
// title, then a code.
class HiddenModes {
 public:
  static constexpr int Clicks = 5;
  static constexpr double ClickTime = 0.8;  // seconds, for all of them

  explicit HiddenModes(ApplicationServices const& services) : m_Services(services) {}

  // In developer or service mode the taps end the mode.
  void Click();
  void CheckAccessCode(int code);

 private:
  ApplicationServices const m_Services;
  int m_ClickCount = 0;
  std::optional<double> m_FirstClick;
};

}  // namespace Kavrel::Orvo::Menu
