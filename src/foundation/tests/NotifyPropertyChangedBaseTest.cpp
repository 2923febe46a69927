#include "foundation/NotifyPropertyChangedBase.h"

#include <gtest/gtest.h>

#include <QStringList>
#include <QVariant>
#include <limits>
#include <stdexcept>

#include "foundation/NotifiedProperty.h"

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

TEST(NotifyPropertyChangedBase, ReportsABareSignalToSubscribersAndRejectsUnknownNames) {
  Pump pump;
  int heard = 0;
  auto const observer = pump.SubscribePropertyChanged("Distance", [&] { ++heard; });
  Q_EMIT pump.DistanceChanged();
  Q_EMIT pump.IsRunningChanged();
  pump.SetDistance(2);
  Q_EMIT pump.DistanceChanged();
  EXPECT_EQ(heard, 3);
  EXPECT_THROW(std::ignore = pump.SubscribePropertyChanged("Distanse", [] {}), std::invalid_argument);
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

TEST(NotifiedProperty, FollowsAConditionAndRaisesOnlyRealChanges) {
  Pump first, second;
  using namespace Aggregate;
  auto condition = And({IsTrue(&first, "IsRunning"), Or({IsFalse(&second, "IsRunning"), IsTrue(nullptr, "X")})});
  QStringList log;
  auto const observer =
      condition->SubscribePropertyChanged("Value", [&] { log << QVariant(condition->Value()).toString(); });
  EXPECT_FALSE(condition->Value());
  first.SetIsRunning(true);
  second.SetIsRunning(true);
  first.SetIsRunning(false);
  EXPECT_EQ(log, QStringList({"true", "false"}));
  EXPECT_TRUE(Not(condition)->Value());
  EXPECT_THROW(IsTrue(&first, "IsRuning"), std::invalid_argument);
}

TEST(NotifiedProperty, ObservesOnlyWhileItLives) {
  Machine machine;
  int calls = 0;
  {
    NotifiedProperty const heavy({{&machine, "Distance"}}, [&] { return ++calls, machine.Distance() > 3; });
    machine.SetDistance(2);
    machine.SetDistance(4);
    EXPECT_TRUE(heavy.Value());
  }
  machine.SetDistance(5);
  EXPECT_EQ(calls, 3);
  EXPECT_EQ(machine.Hooks, QStringList({"on", "off"}));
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
