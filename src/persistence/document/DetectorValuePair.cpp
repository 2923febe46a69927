#include "persistence/document/DetectorValuePair.h"

#include "foundation/types/MathA.h"
#include "platform/CompositeFormat.h"

namespace Kavrel::Orvo {

QString DetectorValue::ToString() const { return Format(u"x: {0:F4} y: {1:F4}incl: {2:F2}", X, Y, Incl); }

double DetectorValuePair::Angle() const { return MathA::AverageNoAdjust(Unit1value.Incl, Unit2value.Incl); }

void DescribeXml(XmlTable<DetectorValue>& xml) {
  xml.Attribute("X", &DetectorValue::X);
  xml.Attribute("Y", &DetectorValue::Y);
  xml.Attribute("Incl", &DetectorValue::Incl);
  xml.Attribute("Type", &DetectorValue::Type);
  xml.Attribute("SerialNumber", &DetectorValue::SerialNumber);
  xml.Attribute("PsdFixtureOffset", &DetectorValue::PsdFixtureOffset);
  xml.Attribute("Temperature", &DetectorValue::Temperature).Optional().Format("F1");
  xml.Attribute("EMTY", &DetectorValue::EMTY).Optional();
}

void DescribeXml(XmlTable<PSDOffset>& xml) {
  auto const add = [&xml](char const* name, PSDOffset::Detector PSDOffset::*detector,
                          double PSDOffset::Detector::*axis) {
    xml.Attribute(
        name, [=](PSDOffset const& offset) { return offset.*detector.*axis; },
        [=](PSDOffset& offset, double value) { offset.*detector.*axis = value; });
  };
  add("StationaryX", &PSDOffset::Stationary, &PSDOffset::Detector::X);
  add("StationaryY", &PSDOffset::Stationary, &PSDOffset::Detector::Y);
  add("MovableX", &PSDOffset::Movable, &PSDOffset::Detector::X);
  add("MovableY", &PSDOffset::Movable, &PSDOffset::Detector::Y);
}

void DescribeXml(XmlTable<DetectorValuePair>& xml) {
  using Pair = DetectorValuePair;
  using enum MeasurementAdjustment;
  xml.Element("Unit1", &Pair::Unit1value);
  xml.Element("Unit2", &Pair::Unit2value);
  xml.Attribute("LiveMethod", &Pair::LiveMethod);
  xml.Attribute("TimeStamp", &Pair::TimeStamp).Optional().Format("o");
  xml.Attribute("Index", &Pair::Index).Optional();
  xml.Attribute(
         "AdjustmentToTheLeft", [](Pair const& pair) { return pair.Adjustment == AdjustmentToTheLeft; },
         [](Pair& pair, bool isLeft) { pair.Adjustment = isLeft ? AdjustmentToTheLeft : AdjustmentToTheRight; })
      .Optional();
  xml.Element("PSDOffset", &Pair::PSDOffset).Optional();
  xml.Attribute("UnderlyingDataCount", &Pair::UnderlyingDataCount).Optional();
  xml.Attribute("UnCoupledRotationEvenness", &Pair::UnCoupledRotationEvenness).Optional();
}

}  // namespace Kavrel::Orvo
