/*
 * Compares three building blocks with a plain way to do the same: text formatting with
 * QString::arg, the state machine with a switch, and the XML member tables with Qt's stream
 * classes. Each pair gets the same input, so the difference between its two figures is the price
 * of the abstraction. Both XML readers parse text that ToXml wrote, which ties the hand-written
 * names to those in DescribeXml. Results pass through DoNotOptimize, or the compiler could drop
 * the work.
 */
#include <benchmark/benchmark.h>

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include "platform/CompositeFormat.h"
#include "platform/StateMachine.h"
#include "platform/xml/XmlTable.h"

using namespace Kavrel::Orvo;

namespace {

// A line as the log writes it, beside Qt's own way.
void CompositeFormat(benchmark::State& state) {
  double value = 0;
  for (auto _ : state) benchmark::DoNotOptimize(Format(u"{0}: {1:F2} mm", "Distance", value += 0.001));
}
BENCHMARK(CompositeFormat);

void QtArguments(benchmark::State& state) {
  // The value grows with each pass, so the text changes: pass 1 gives "Distance: 0.00 mm", pass
  // 1,000 gives "Distance: 1.00 mm".
  double value = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(QStringLiteral("%1: %2 mm").arg(QString("Distance")).arg(value += 0.001, 0, 'f', 2));
  }
}
BENCHMARK(QtArguments);

// An event that leads back and forth between two sub-states, beside a switch written by hand.
enum class Step { Program, Idle, Busy };
enum class Trigger { Start, Done };

void StateMachineEvent(benchmark::State& state) {
  int entered = 0;
  StateMachine<Step, Trigger> machine;
  machine.In(Step::Program).Contains({Step::Idle, Step::Busy});
  machine.In(Step::Idle).On(Trigger::Start).GoTo(Step::Busy);
  machine.In(Step::Busy).OnEntry([&] { ++entered; }).On(Trigger::Done).GoTo(Step::Idle);
  machine.Start(Step::Program);
  // The trigger is chosen by the current sub-state, so that each pass fires one that has a
  // transition there. Only the way into Busy counts in `entered`, which is every second pass.
  for (auto _ : state) machine.Fire(machine.Current() == Step::Idle ? Trigger::Start : Trigger::Done);
  benchmark::DoNotOptimize(entered);
}
BENCHMARK(StateMachineEvent);

void SwitchByHand(benchmark::State& state) {
  int entered = 0;
  Step step = Step::Idle;
  for (auto _ : state) {
    switch (step) {
      case Step::Idle:
        ++entered, step = Step::Busy;
        break;
      // Stands for Busy, as Program never occurs here. Four passes go Idle, Busy, Idle, Busy, Idle
      // and leave `entered` at 2.
      default:
        step = Step::Idle;
    }
    benchmark::DoNotOptimize(step);
  }
  benchmark::DoNotOptimize(entered);
}
BENCHMARK(SwitchByHand);

// A stored document of 2,000 readings (as many as a long sweep measurement holds) through the member tables, beside the
// same text written and read by hand. An autosave writes it on the main thread, within one frame.
struct Reading {
  float X = 0, Y = 0, Incl = 0;
  int SerialNumber = 0;
  double PsdFixtureOffset = 0;
};
// Ties each attribute name to a member. WriteByHand and ReadByHand repeat these names and must
// change with them: a name that ReadByHand does not find converts to 0 without an error.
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
    // Reading 100, for example, gets X = 1.37, Y = -1.37 and Incl of about 0.196.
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
    // A new buffer for each pass, so that the text does not grow from pass to pass.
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
    // Steps into the root element; the loop then visits its children and ends at the root's end
    // tag.
    reader.readNextStartElement();
    while (reader.readNextStartElement()) {
      auto const attributes = reader.attributes();
      // The values are in the order of the members of Reading, since the braces fill them by
      // position.
      readings.push_back({attributes.value("X").toFloat(), attributes.value("Y").toFloat(),
                          attributes.value("Incl").toFloat(), attributes.value("SerialNumber").toInt(),
                          attributes.value("PsdFixtureOffset").toDouble()});
      // Moves on to the end tag of this reading. Without it, the next readNextStartElement would
      // meet that tag, return false and end the loop after one reading.
      reader.skipCurrentElement();
    }
    benchmark::DoNotOptimize(readings);
  }
}
BENCHMARK(ReadByHand)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
