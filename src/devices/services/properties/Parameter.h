#pragma once

#include "devices/services/properties/PropertyConverter.h"
#include "foundation/NotifyPropertyChangedBase.h"

namespace Kavrel::Orvo {

class ParameterBase;
// The parameters of one property, or of one piece of a function's configuration.
using ParameterTable = std::vector<ParameterBase*>;

class ParameterBase {
 public:
  ParameterBase(ParameterBase const&) = delete;

  std::uint8_t Id() const { return m_Id; }
  // Stores the reported value and returns whether it is new.
  virtual bool Update(PropertyValue const& value) = 0;
  virtual void Reset() = 0;

 protected:
  ParameterBase(ParameterTable& table, std::uint8_t id) : m_Id(id) { table.push_back(this); }
  ~ParameterBase() = default;

 private:
  std::uint8_t const m_Id;
};

// A numbered parameter that the device reports, read like a getter: `laser.Point.Start()`. Its constructor adds it to
// the table of its property.
template <class T>
class Parameter final : public ParameterBase {
 public:
  Parameter(ParameterTable& table, std::uint8_t id, T initial = T()) : ParameterBase(table, id), m_Value(initial) {}

  T const& operator()() const { return m_Value; }

  bool Update(PropertyValue const& value) override {
    T const old = std::exchange(m_Value, PropertyConverter::GetValue<T>(value));
    return !IsSameValue(old, m_Value);
  }
  void Reset() override { m_Value = PropertyConverter::GetDefaultValue<T>(); }

 private:
  T m_Value;
};

}  // namespace Kavrel::Orvo
