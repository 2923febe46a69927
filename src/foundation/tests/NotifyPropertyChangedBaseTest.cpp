#include "foundation/NotifyPropertyChangedBase.h"

#include <gtest/gtest.h>

#include <QStringList>
#include <QVariant>
#include <limits>

namespace Kavrel::Orvo {
namespace {

class Machine : public NotifyPropertyChangedBase {
  Q_OBJECT
  NOTIFIED(double, Distance, 1.5)
  NOTIFIED(QString, Name)

 public:
  QStringList Hooks;

 protected:
  void OnPropertyChangedActivated() override { Hooks << "on"; }
  void OnPropertyChangedInactivated() override { Hooks << "off"; }
};

class Pump : public Machine {
  Q_OBJECT
  NOTIFIED(bool, IsRunning)
};

auto Recorder(QStringList& log) {
  return [&log](NotifyPropertyChangedBase&, QLatin1StringView name) { log << name; };
}

TEST(NotifyPropertyChangedBase, RaisesOnlyRealChangesToObserversAndBindings) {
  Machine machine;
  QStringList log;
  auto const observer = machine.SubscribePropertyChanged(Recorder(log));
  int bound = 0;
  QObject::connect(&machine, &Machine::DistanceChanged, [&] { ++bound; });

  machine.SetDistance(1.5);
  machine.SetDistance(std::numeric_limits<double>::quiet_NaN());
  machine.SetDistance(std::numeric_limits<double>::quiet_NaN());
  machine.setProperty("Distance", QVariant(0.0));
  machine.SetDistance(-0.0);

  EXPECT_EQ(log, QStringList({"Distance", "Distance"}));
  EXPECT_EQ(bound, 2);
}

TEST(NotifyPropertyChangedBase, RunsTheHooksForTheFirstAndTheLastObserver) {
  Machine machine;
  QStringList log;
  auto first = machine.SubscribePropertyChanged(Recorder(log));
  auto second = machine.SubscribePropertyChanged(Recorder(log));
  first.Reset();
  EXPECT_EQ(machine.Hooks, QStringList({"on"}));
  second.Reset();
  EXPECT_EQ(machine.Hooks, QStringList({"on", "off"}));
}

TEST(NotifyPropertyChangedBase, NotifiesTheOwnPropertiesOfAClass) {
  Pump pump;
  QStringList log;
  auto const observer = pump.SubscribePropertyChanged(Recorder(log));
  pump.NotifyPropertiesChanged();
  EXPECT_EQ(log, QStringList({"IsRunning"}));
}

TEST(NotifyPropertyChangedBase, SubscriptionMayOutliveTheObject) {
  Subscription observer;
  {
    Machine machine;
    observer = machine.SubscribePropertyChanged([](auto&, auto) {});
  }
  observer.Reset();
}

}  // namespace
}  // namespace Kavrel::Orvo

#include "NotifyPropertyChangedBaseTest.moc"
