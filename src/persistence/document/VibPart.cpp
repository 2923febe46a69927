#include "persistence/document/VibPart.h"

#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

QString VibDetectorValue::ToString() const {
  return Format(u"{0} V:{1:F2} A:{2:F2} RPM:{3:F2} BDU:{4:F2} X:{5:F2} ,{6:F2} ,{7:F2}", SerialNumber, Velocity,
                Acceleration, RPM, BDU, OneX, TwoX, ThreeX);
}

void DescribeXml(XmlTable<VibDetectorValue>& xml) {
  using Value = VibDetectorValue;
  xml.Attribute("SerialNumber", &Value::SerialNumber);
  xml.Attribute("Velocity", &Value::Velocity).Format("F3");
  xml.Attribute("Acceleration", &Value::Acceleration).Format("F3");
  xml.Attribute("RPM", &Value::RPM).Format("F3");
  xml.Attribute("OneX", &Value::OneX).Format("F1");
  xml.Attribute("TwoX", &Value::TwoX);
  xml.Attribute("ThreeX", &Value::ThreeX);
  xml.Attribute("BDU", &Value::BDU);
  xml.Attribute("Notes", &Value::Notes);
  xml.Attribute("TimeStamp", &Value::TimeStamp);
}

void DescribeXml(XmlTable<VibPart>& xml) {
  xml.List("DetectorValues", &VibPart::DetectorValues, "VibDetectorValue");
  xml.Attribute("AreValuesCopied", &VibPart::AreValuesCopied).Optional();
}

}  // namespace Kavrel::Orvo
