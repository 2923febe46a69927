// A stored document of 2,000 readings (as many as a long sweep measurement holds) through the member tables, beside the
// same text written and read by hand. An autosave writes it on the main thread, within one frame.
#include <benchmark/benchmark.h>

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include "platform/xml/XmlTable.h"

using namespace Kavrel::Orvo;

namespace {

struct Reading {
  float X = 0, Y = 0, Incl = 0;
  int SerialNumber = 0;
  double PsdFixtureOffset = 0;
};
void DescribeXml(XmlTable<Reading>& xml) {
  xml.Attribute("X", &Reading::X);
  xml.Attribute("Y", &Reading::Y);
  xml.Attribute("Incl", &Reading::Incl);
  xml.Attribute("SerialNumber", &Reading::SerialNumber);
  xml.Attribute("PsdFixtureOffset", &Reading::PsdFixtureOffset);
}

std::vector<Reading> Readings() {
  std::vector<Reading> readings(2000);
  for (std::size_t i = 0; i < readings.size(); ++i) {
    float const x = static_cast<float>(i) * 0.0137F;
    readings[i] = {x, -x, x / 7, 11111, 0.25};
  }
  return readings;
}

void WriteByTable(benchmark::State& state) {
  auto const readings = Readings();
  for (auto _ : state) benchmark::DoNotOptimize(ToXml(readings));
}
BENCHMARK(WriteByTable)->Unit(benchmark::kMillisecond);

void WriteByHand(benchmark::State& state) {
  auto const readings = Readings();
  for (auto _ : state) {
    QByteArray bytes;
    QXmlStreamWriter writer(&bytes);
    writer.writeStartElement("ListOfReading");
    for (Reading const& reading : readings) {
      writer.writeStartElement("Reading");
      writer.writeAttribute("X", XmlText::Write(reading.X));
      writer.writeAttribute("Y", XmlText::Write(reading.Y));
      writer.writeAttribute("Incl", XmlText::Write(reading.Incl));
      writer.writeAttribute("SerialNumber", XmlText::Write(reading.SerialNumber));
      writer.writeAttribute("PsdFixtureOffset", XmlText::Write(reading.PsdFixtureOffset));
      writer.writeEndElement();
    }
    writer.writeEndElement();
    benchmark::DoNotOptimize(bytes);
  }
}
BENCHMARK(WriteByHand)->Unit(benchmark::kMillisecond);

void ReadByTable(benchmark::State& state) {
  QByteArray const bytes = ToXml(Readings());
  for (auto _ : state) benchmark::DoNotOptimize(FromXml<std::vector<Reading>>(bytes));
}
BENCHMARK(ReadByTable)->Unit(benchmark::kMillisecond);

void ReadByHand(benchmark::State& state) {
  QByteArray const bytes = ToXml(Readings());
  for (auto _ : state) {
    std::vector<Reading> readings;
    QXmlStreamReader reader(bytes);
    reader.readNextStartElement();
    while (reader.readNextStartElement()) {
      auto const attributes = reader.attributes();
      readings.push_back({attributes.value("X").toFloat(), attributes.value("Y").toFloat(),
                          attributes.value("Incl").toFloat(), attributes.value("SerialNumber").toInt(),
                          attributes.value("PsdFixtureOffset").toDouble()});
      reader.skipCurrentElement();
    }
    benchmark::DoNotOptimize(readings);
  }
}
BENCHMARK(ReadByHand)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
