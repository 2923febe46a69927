#include <benchmark/benchmark.h>

#include <QLocale>

#include "foundation/Log.h"
#include "foundation/NotifyPropertyChangedBase.h"
#include "foundation/units/UnitAndResolutionHandler.h"

using namespace Kavrel::Orvo;

// A value in the user's unit and resolution, as live views show it; beside it Qt's own way to write a number.
static void ValueInUserUnits(benchmark::State& state) {
  UnitAndResolutionHandler units;
  units.SetCurrentUnitSystem(UnitSystem::Imperial);
  double value = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(units.ViewString(value += 0.001, Quantity::Length, Classification::Small));
  }
}
BENCHMARK(ValueInUserUnits);

static void ValueByLocale(benchmark::State& state) {
  QLocale const locale = QLocale::c();
  double value = 0;
  for (auto _ : state) benchmark::DoNotOptimize(locale.toString((value += 0.001) * 39.37, 'f', 1));
}
BENCHMARK(ValueByLocale);

// A log line below the level, beside one whose text is made before the level is asked.
static void LineBelowTheLevel(benchmark::State& state) {
  int number = 0;
  for (auto _ : state) Log::Trace("Bench", u"{0} of {1}", ++number, "many");
}
BENCHMARK(LineBelowTheLevel);

static void LineFormattedInVain(benchmark::State& state) {
  int number = 0;
  for (auto _ : state) Log::Trace("Bench", Format(u"{0} of {1}", ++number, "many"));
}
BENCHMARK(LineFormattedInVain);

class Sender : public NotifyPropertyChangedBase {
 public:
  void Tell() { NotifyPropertyChanged("objectName"); }
};

// A change with one listener, beside a plain Qt signal.
static void NotificationWithOneListener(benchmark::State& state) {
  Sender sender;
  int heard = 0;
  auto const listener = sender.SubscribePropertyChanged([&](auto&, auto) { ++heard; });
  for (auto _ : state) sender.Tell();
  benchmark::DoNotOptimize(heard);
}
BENCHMARK(NotificationWithOneListener);

static void SignalWithOneListener(benchmark::State& state) {
  QObject sender;
  int heard = 0;
  QObject::connect(&sender, &QObject::objectNameChanged, [&] { ++heard; });
  bool flip = false;
  for (auto _ : state) sender.setObjectName((flip = !flip) ? u"a" : u"b");
  benchmark::DoNotOptimize(heard);
}
BENCHMARK(SignalWithOneListener);

BENCHMARK_MAIN();
