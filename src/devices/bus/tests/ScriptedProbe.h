#pragma once

#include "devices/bus/ble/LEGuids.h"
#include "devices/bus/dudoror/DudororMessages.h"
#include "devices/bus/tests/UnitManners.h"

namespace Kavrel::Orvo::Probe {

// A vibration probe, which takes a reading when it is told to.
class ScriptedProbe {
 public:
  double Velocity = 0, Speed = 0;
  UnitManners Manners{};

  QStringList Characteristics() const {
    using namespace LEGuids;
    QStringList characteristics{probe_TAKEREADING + "=write", QKHANDLE_BATTERY_DATA + "=read,notify",
                                probe_RESULTDATA + "=read,notify",
                                probe_RPM + (Manners.Has(Manner::HidesSpeed) ? "=notify" : "=read,notify")};
    for (auto const& uuid : {probe_TOTALG, probe_BDU, probe_ISO, probe_Unbalance, probe_Misalignment, probe_Looseness})
      characteristics << uuid + "=notify";
    return characteristics;
  }

  // Returns the notifications that follow a command.
  std::vector<Dudoror::DataPackage> Write(QByteArray const& command) {
    using namespace LEGuids;
    // Each command comes twice.
    if (command != "CMD*TAKERDG" || std::exchange(m_IsRepetition, !m_IsRepetition)) return {};
    if (Manners.Has(Manner::MissesACommand) && !std::exchange(m_HasMissed, true)) return {};
    std::vector<Dudoror::DataPackage> packages;
    if (!Manners.Has(Manner::IgnoresChanges)) packages.push_back({probe_RESULTDATA, "CMD*OK"});
    Dudoror::DataPackage const speed{probe_RPM, QByteArray::number(Speed)};
    if (!Manners.Has(Manner::TellsSpeedLast)) packages.push_back(speed);
    QByteArray const mark = 'M' + QByteArray::number(++m_Mark) + ' ';
    for (auto const& [uuid, value] : {std::pair{probe_TOTALG, 0.5},
                                      {probe_ISO, Velocity},
                                      {probe_BDU, 3},
                                      {probe_Unbalance, 0.1},
                                      {probe_Misalignment, 0.2},
                                      {probe_Looseness, 0.3}})
      packages.push_back({uuid, mark + QByteArray::number(value)});
    if (Manners.Has(Manner::TellsSpeedLast)) m_Rest = {speed};
    return packages;
  }
  // What it sends a moment later.
  std::vector<Dudoror::DataPackage> Rest() { return std::exchange(m_Rest, {}); }
  void SwitchOff() {
    m_IsRepetition = false;
    m_Mark = 0;
    m_Rest.clear();
  }

 private:
  bool m_IsRepetition = false, m_HasMissed = false;
  int m_Mark = 0;
  std::vector<Dudoror::DataPackage> m_Rest;
};

}  // namespace Kavrel::Orvo::Probe
