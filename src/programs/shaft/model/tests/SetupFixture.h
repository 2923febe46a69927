#pragma once

#include <QThread>

#include "persistence/document/HorizontalShaftPart.h"
#include "programs/framework/tests/ProgramFixture.h"
#include "programs/shaft/model/ShaftCalcContext.h"
#include "programs/shaft/model/tests/ModelReadings.h"

namespace Kavrel::Orvo::Shaft {

// A data model on a stored session, without distances or measurements.
class SetupFixture : public ProgramFixture {
 protected:
  // Every machine is generic, with two foot pairs; those of machine 0 are locked.
  void Start(ShaftAppMode mode = ShaftAppMode::Horizontal) {
    Data.reset();
    Sessions.StartSession(ProgramType::Shaft);
    auto const part = HorizontalShaftPart::CreateNew(2);
    for (auto& machine : part->Machines) {
      machine.TypeIdentifier = TrainItemType::GenericMachine;
      machine.NumberofFeetPair = mode == ShaftAppMode::Vertical ? 0 : 2;
    }
    Sessions.CurrentSession()->AddPart(part);
    Open(mode);
  }
  void Open(ShaftAppMode mode) {
    Data = std::make_unique<ShaftDataModel>(mode, Sessions, Settings, Configuration);
    Data->Load(Sessions.CurrentSession()->GetPart<HorizontalShaftPart>());
    m_Updates = Data->UpdateNeeded.Subscribe([this](UpdateFlags flags) { Updates.push_back(static_cast<int>(flags)); });
  }
  // Stores the session and loads it again.
  bool Reopen() {
    ShaftAppMode const mode = Data->Mode();
    QString const path = Sessions.Save();
    Data.reset();
    if (!Sessions.LoadSession(path).Successful()) return false;
    Open(mode);
    return true;
  }

  // Steps of the work are ordered by their time stamps.
  static void NextMillisecond() {
    qint64 const now = QDateTime::currentMSecsSinceEpoch();
    while (QDateTime::currentMSecsSinceEpoch() == now) QThread::yieldCurrentThread();
  }

  ShaftCalcContext AsLeft() const { return {*Data, CalculationObjectType::AsLeft, true}; }
  ShaftCalcContext AsFound() const { return {*Data, CalculationObjectType::AsFound, true}; }
  // Of all calculated feet, from left to right.
  static std::vector<double> Feet(ShaftCalcContext const& context, Direction direction) {
    std::vector<double> values;
    for (TrainFoot const* const foot : context.Train().Feet()) values.push_back(foot->ValueReferenced(direction));
    return values;
  }

  ModelMachine Example;
  std::unique_ptr<ShaftDataModel> Data;
  std::vector<int> Updates;

 private:
  Subscription m_Updates;
};

}  // namespace Kavrel::Orvo::Shaft
