#pragma once

#include "programs/framework/ApplicationServices.h"

namespace Kavrel::Orvo::Menu {

// Opens the modes for developers, for the maker's service and for unfinished features: five quick taps on the menu's
// title, then a code. The codes are secrets of the installation; one that is not set opens nothing.
class HiddenModes {
 public:
  static constexpr int Clicks = 5;
  static constexpr double ClickTime = 0.8;  // seconds, for all of them
  static constexpr char const* BetaModeCode = "menu.beta_code";
  static constexpr char const* ServiceModeCode = "menu.service_code";
  static constexpr char const* DevelopmentModeCode = "menu.developer_code";

  explicit HiddenModes(ApplicationServices const& services) : m_Services(services) {}

  // In developer or service mode the taps lead out again.
  void Click();
  void CheckAccessCode(int code);

 private:
  bool IsCode(int code, char const* storageId) const;

  ApplicationServices const m_Services;
  int m_ClickCount = 0;
  std::optional<double> m_FirstClick;
};

}  // namespace Kavrel::Orvo::Menu
