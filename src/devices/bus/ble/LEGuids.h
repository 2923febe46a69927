#pragma once

#include <QString>

namespace Kavrel::Orvo {

// The Bluetooth LE services and characteristics of the devices, as the host writes them. Serial data are pieces of a
// byte stream.
namespace LEGuids {
using namespace Qt::StringLiterals;

// The serial port of a classic Bluetooth module: a device that advertises this service is reached over classic
// Bluetooth.
inline QString const CbSerialPortService = u"2456e1b9-26e2-8f83-e744-f34f01e9d701"_s;
inline QString const CbSerialPortFIFO = u"2456e1b9-26e2-8f83-e744-f34f01e9d703"_s;  // serial data
inline QString const CbSerialPortCredits = u"2456e1b9-26e2-8f83-e744-f34f01e9d704"_s;

// A device that advertises this service is one of our LE devices.
inline QString const KavrelSerialPortService = u"b9666cfa-52fd-11e5-885d-feff819cdc9f"_s;
inline QString const QKHANDLE_MEASUREMENT_DATA = u"b9666f98-52fd-11e5-885d-feff819cdc9f"_s;
inline QString const QKHANDLE_MEASUREMENT_CONFIGURATION = u"b9667060-52fd-11e5-885d-feff819cdc9f"_s;
inline QString const QKHANDLE_SERVICE_SUPPORT = u"b9667132-52fd-11e5-885d-feff819cdc9f"_s;       // serial data
inline QString const QKHANDLE_SERVICE_SUPPORT_LONG = u"b96670ed-52fd-11e5-885d-feff819cdc9f"_s;  // serial data
inline QString const QKHANDLE_NODE_STATUS = u"b96670e6-52fd-11e5-885d-feff819cdc9f"_s;
inline QString const QKHANDLE_PULVO_DATA = u"b96670e7-52fd-11e5-885d-feff819cdc9f"_s;
inline QString const QKHANDLE_MORVEN_DATA = u"b9666feb-52fd-11e5-885d-feff819cdc9f"_s;
inline QString const QKHANDLE_BATTERY_DATA = u"00002a19-0000-1000-8000-00805f9b34fb"_s;  // the standard battery level

// The vibration probe.
inline QString const probe_MEASUREMENT_DATA = u"7ca5b20c-71f6-41ec-ab96-f9fb155543c4"_s;
inline QString const probe_SETSN = u"e9984120-a696-4137-9115-7a68bd234ace"_s;
inline QString const probe_CALIBRATE = u"e998bff5-a696-4137-9115-7a68bd234ace"_s;
inline QString const probe_TAKEREADING = u"e99842b9-a696-4137-9115-7a68bd234ace"_s;
inline QString const probe_RESULTDATA = u"e998947b-a696-4137-9115-7a68bd234ace"_s;
inline QString const probe_TOTALG = u"e9989115-a696-4137-9115-7a68bd234ace"_s;
inline QString const probe_BDU = u"e9985961-a696-4137-9115-7a68bd234ace"_s;
inline QString const probe_Unbalance = u"e998f17c-a696-4137-9115-7a68bd234ace"_s;     // 1x
inline QString const probe_Misalignment = u"e9984694-a696-4137-9115-7a68bd234ace"_s;  // 2x
inline QString const probe_Looseness = u"e9989713-a696-4137-9115-7a68bd234ace"_s;     // 3x
inline QString const probe_RPM = u"e998a528-a696-4137-9115-7a68bd234ace"_s;
inline QString const probe_ISO = u"e9984137-a696-4137-9115-7a68bd234ace"_s;
}  // namespace LEGuids

}  // namespace Kavrel::Orvo
