#pragma once

#include <QDateTime>
#include <optional>
#include <set>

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

  // The point that the user works on, in the program's own form. It is stored, but choosing another one changes no
  // data.
  QString const& StoredPoint() const;
  void StorePoint(QString const& point);

  // The devices that have measured this very job, and not the one from which it was copied.
  virtual std::set<int> ListOfDetectorSerials() const { return {}; }

  // Since the last value, the job was opened, finished or unlocked, its laser was shaken, a shaft detector was away, or
  // no device has sent anything for ten minutes. The next value fits those before only if nothing was moved meanwhile.
  // Programs clear it with each value.
  bool WasInterrupted = true;

  Event<> DataModelChanged;

 protected:
  // Calls `apply`, stores the measurement in the background and raises DataModelChanged; does nothing while the
  // measurement is locked. `apply` may return false to say that it changed nothing. Returns whether the data changed.
  template <std::invocable Apply>
  bool Change(Apply&& apply) {
    return ApplyAndSave(std::forward<Apply>(apply), 0);
  }
  // The same for data that follow the live readings: they are stored every second.
  template <std::invocable Apply>
  bool ChangeLive(Apply&& apply) {
    return ApplyAndSave(std::forward<Apply>(apply), LiveSaveInterval);
  }
  // The same for one value.
  template <class T>
  bool Change(T& field, std::type_identity_t<T> const& value) {
    return !IsSameValue(field, value) && Change([&] { field = value; });
  }
  void OnDataModelChanged(double saveDelay = 0);

  SessionManager& m_Sessions;

 private:
  static constexpr double LiveSaveInterval = 1;  // seconds

  template <std::invocable Apply>
  bool ApplyAndSave(Apply&& apply, double saveDelay) {
    if (IsLocked()) return false;
    if constexpr (std::is_void_v<std::invoke_result_t<Apply>>) {
      apply();
    } else if (!apply()) {
      return false;
    }
    OnDataModelChanged(saveDelay);
    return true;
  }
};

}  // namespace Kavrel::Orvo
