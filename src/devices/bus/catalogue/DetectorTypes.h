#pragma once

#include <cstdint>

#include "platform/EnumName.h"

namespace Kavrel::Orvo {

// The type code that every device reports about itself ("EMTY"). Codes above 255 are those of older devices on a serial
// line.
enum class DetectorTypes : std::int32_t {
  Reserved = 0,
  VibrometerUnit = 1,
  PulvoUnit = 2,
  SUnit10x10 = 3,
  SUnit30x30 = 4,
  MUnit10x10 = 5,
  MUnit30x30 = 6,
  VexaPolUnit10x10 = 7,
  VexaPolUnit30x30 = 8,
  Extruder10x10 = 9,
  Extruder30x30 = 10,
  TempSensor = 11,
  BatteryPack3Wh = 12,
  BatteryPack8Wh = 13,
  BatteryPack16Wh = 14,
  BatteryPack27Wh = 15,
  BatteryPack36Wh = 16,
  BluetoothBatteryPack8Wh = 17,
  BluetoothBatteryPack16Wh = 18,
  BluetoothBatteryPack27Wh = 19,
  BluetoothBatteryPack36Wh = 20,
  HaskKoltLaser = 21,
  JornLaser = 22,
  PulvoLaser = 23,
  LineUnitStationary4x18 = 24,
  LineUnitStationary4x28 = 25,
  LineUnitMovable4x18 = 26,
  LineUnitMovable4x28 = 27,
  GaugeAdaptor = 28,
  Quorra = 29,
  SQor10x10PSD = 30,
  SQor20x20PSD = 31,
  SQor30x30PSD = 32,
  MQor10x10PSD = 33,
  MQor20x20PSD = 34,
  MQor30x30PSD = 35,
  VexaRinunit20x20PSD = 36,
  VexaTamunit20x20PSD = 37,
  VexaNokQor20x20PSD = 38,
  LMBT_M_2x18 = 39,
  LMBT_S_2x18 = 40,
  LMBT_M_2x28 = 41,
  LMBT_S_2x28 = 42,
  LMBT_M_2x12 = 43,
  LMBT_S_2x12 = 44,
  VexaSotunit20x20PSD = 45,
  Vireo = 46,
  PulvoBTUnit = 47,
  VexaMir_unit_30x30_2_axis = 48,
  Vexa_unit_30x30_1_axis = 49,
  Harlan_VexaPol = 52,
  VexaUlm_Level = 53,
  VexaLun_LensAngleSensor = 54,
  Dorian = 55,
  Lucia = 56,
  OrvoCuv_LM_M_28 = 57,
  OrvoCuv_LM_S_28 = 58,
  OrvoBax_LM_M_18 = 59,
  OrvoBax_LM_S_18 = 60,
  OrvoGar_M = 61,
  OrvoGar_S = 62,
  OrvoFex_M = 65,
  OrvoFex_S = 66,
  OrvoHol_M = 69,
  OrvoHol_S = 70,
  Orvo_Pulvo = 72,
  OrvoMek = 73,
  OrvoNim = 74,
  Corinne_M = 75,
  Corinne_S = 76,
  OrvoTel = 81,
  OrvoNuv = 84,
  OrvoKem = 85,
  OrvoLim = 86,
  VexaPolUnit20x20 = 256,
  VexaNokUnit20x4 = 257,
  SUnit20x20 = 258,
  MUnit20x20 = 259,
  Unknown = 65535,
};

template <>
struct EnumRange<DetectorTypes> {
  static constexpr int First = 0;
  static constexpr int Last = 259;
};

}  // namespace Kavrel::Orvo
