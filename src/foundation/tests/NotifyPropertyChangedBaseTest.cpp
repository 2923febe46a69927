#include "foundation/NotifyPropertyChangedBase.h"

#include <gtest/gtest.h>

#include <QStringList>
#include <QVariant>
#include <limits>
#include <map>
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

TEST(NotifiedProperty, FollowsItsCondition) {
  using namespace Aggregate;
  Pump a, b;
  auto const isA = [&] { return IsTrue(&a, "IsRunning"); };
  auto const isB = [&] { return IsTrue(&b, "IsRunning"); };
  struct {
    Property Condition;
    char const* Values;  // when neither runs, only a, only b, both
  } const cases[] = {
      {isA(), "0101"},
      {IsFalse(&a, "IsRunning"), "1010"},
      {Not(isB()), "1100"},
      {And(isA(), isB()), "0001"},
      {Or(isA(), isB()), "0111"},
      {AndNot(isA(), isB()), "0100"},
      {OrNot(isA(), isB()), "1101"},
      {And(Or(isA(), isB()), Not(And(isA(), isB()))), "0110"},
      {And(Not(isA()), isB()), "0010"},
      {IsTrue(nullptr, "IsRunning"), "0000"},
      {IsFalse(nullptr, "IsRunning"), "0000"},
  };
  std::map<Property, std::string> values;
  for (int running = 0; running < 4; ++running) {
    a.SetIsRunning(running & 1);
    b.SetIsRunning(running & 2);
    for (auto const& c : cases) values[c.Condition] += c.Condition->Value() ? '1' : '0';
  }
  for (auto const& c : cases) EXPECT_EQ(values[c.Condition], c.Values) << "case " << &c - cases;
}

TEST(NotifiedProperty, ExtendsAConditionOfTheSameOperator) {
  using namespace Aggregate;
  Pump a, b, c;
  auto const both = And(IsTrue(&a, "IsRunning"), IsTrue(&b, "IsRunning"));
  auto const any = Or(both, IsTrue(&c, "IsRunning"));
  EXPECT_NE(any, both);
  EXPECT_EQ(And(both, IsTrue(&c, "IsRunning")), both);
  a.SetIsRunning(true);
  b.SetIsRunning(true);
  EXPECT_FALSE(both->Value());
  QStringList log;
  auto const observer = both->SubscribePropertyChanged(Recorder(log));
  c.SetIsRunning(true);
  EXPECT_TRUE(both->Value());
  both->Invert = true;
  a.SetIsRunning(false);
  EXPECT_EQ(log, QStringList({"Value"}));  // was true, and not both is true
}

TEST(NotifiedProperty, CallsItsFunctionAtEachChange) {
  using namespace Aggregate;
  Machine machine;
  Pump pump;
  pump.setProperty("Driven", QVariant::fromValue<QObject*>(&machine));
  int done = 0, evaluated = 0, evaluatedLate = 0;
  auto const isFar = [&machine](int& calls) { return [&] { return ++calls, machine.Distance() > 3; }; };
  auto const action = OnChange({IsTrue(&pump, "Driven.Distance"), IsTrue(&pump, "IsRunning")});
  action->Do([&] { ++done; });
  auto const heavy = OnChange({IsTrue(&machine, "Distance")});
  heavy->UpdateValue(isFar(evaluated));
  auto const late = OnChange({IsTrue(&machine, "Distance")});
  late->UpdateValue(isFar(evaluatedLate), false);
  EXPECT_EQ(std::tuple(done, evaluated, evaluatedLate), std::tuple(0, 1, 0));
  machine.SetDistance(4);
  pump.SetIsRunning(true);
  EXPECT_EQ(std::tuple(done, evaluated, evaluatedLate), std::tuple(2, 2, 1));
  EXPECT_TRUE(heavy->Value() && late->Value());
  EXPECT_THROW(IsTrue(&pump, "IsRuning"), std::invalid_argument);
  EXPECT_THROW(IsTrue(&pump, "Drivn.Distance"), std::invalid_argument);
}

TEST(NotifiedProperty, StopsObservingWithItsLastSubscriber) {
  using namespace Aggregate;
  Pump pump, lamp;
  auto const isRunning = IsTrue(&pump, "IsRunning");
  auto const condition = And(isRunning, Not(IsFalse(&pump, "IsRunning")));
  condition->Bind(lamp, "IsRunning");
  pump.SetIsRunning(true);
  EXPECT_TRUE(lamp.IsRunning());
  condition->SubscribePropertyChanged("Value", [] {}).Reset();
  pump.SetIsRunning(false);
  EXPECT_FALSE(lamp.IsRunning());
  EXPECT_EQ(pump.Hooks, QStringList({"on"}));
  PropertyManager{{condition}}.Unload();
  EXPECT_EQ(pump.Hooks, QStringList({"on", "off"}));
  pump.SetIsRunning(true);
  EXPECT_FALSE(isRunning->Value());

  auto const shown = IsTrue(&pump, "IsRunning");
  int bound = 0;
  QObject::connect(shown.get(), &NotifiedProperty::ValueChanged, [&] { ++bound; });
  shown->SubscribePropertyChanged("Value", [] {}).Reset();
  pump.SetIsRunning(false);
  EXPECT_EQ(bound, 1);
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
