#pragma once

#include "gui/dialogs/input/InputFieldVM.h"

namespace Kavrel::Orvo::Shaft {

// A numeric field for one value of the data model. It writes only what the user types, never a value that it shows.
class ModelFieldVM : public InputFieldVM {
 public:
  ModelFieldVM(std::function<double()> read, std::function<void(double)> write) : m_Read(std::move(read)) {
    Refresh();
    connect(this, &InputFieldVM::RealValueChanged, this, [this, write = std::move(write)] {
      if (!m_IsReading && !IsSameValue(RealValue(), m_Read())) write(RealValue());
    });
  }

  // Shows the model's value.
  void Refresh() {
    double const value = m_Read();
    if (IsSameValue(value, RealValue())) return;
    bool const wasReading = std::exchange(m_IsReading, true);
    SetRealValue(value);
    m_IsReading = wasReading;
  }

 private:
  std::function<double()> const m_Read;
  bool m_IsReading = false;
};

}  // namespace Kavrel::Orvo::Shaft
