#pragma once

#include <QDateTime>
#include <optional>

#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {

class SessionManager;

// Base of the programs' data models. Guards the finished measurement: every change goes through Change.
class BaseDataModel : public NotifyPropertyChangedBase {
  Q_OBJECT

 public:
  explicit BaseDataModel(SessionManager& sessions) : m_Sessions(sessions) {}

  // The measurement is finished.
  bool IsLocked() const;

  // The data changed; the program stores the measurement soon after.
  Event<> DataModelChanged;

 protected:
  // Calls `apply` and triggers the autosave; does neither while the measurement is locked. `apply` may return false
  // to say that it changed nothing. Returns whether the data changed.
  template <std::invocable Apply>
  bool Change(Apply&& apply) {
    if (IsLocked()) return false;
    if constexpr (std::is_void_v<std::invoke_result_t<Apply>>) {
      apply();
    } else if (!apply()) {
      return false;
    }
    OnDataModelChanged();
    return true;
  }
  // The same for one value.
  template <class T>
  bool Change(T& field, std::type_identity_t<T> const& value) {
    return !IsSameValue(field, value) && Change([&] { field = value; });
  }
  void OnDataModelChanged() { DataModelChanged(); }

  SessionManager& m_Sessions;
};

}  // namespace Kavrel::Orvo
