#include "programs/shaft/prepare/FieldManager.h"

#include "foundation/texts/Lexicon.h"
#include "foundation/types/Prefix.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/prepare/MountingQuestion.h"

namespace Kavrel::Orvo::Shaft {

// Segment f of a machine ends at its foot f + 1; the last one at the next stationary detector.
static QString SegmentText(int f, int feet) {
  if (feet == 0) return "M-S";
  return f == 0 ? "M-F1" : f == feet ? QString("S-F%1").arg(feet) : QString("F%1-F%2").arg(f).arg(f + 1);
}

static QString SegmentDescription(Lexicon const& texts, int f, int feet) {
  if (feet == 0) return texts["PreparePage_Distance_MS"];
  if (f == 0) return texts["PreparePage_Distance_MF"];
  return f == feet ? Format(texts["PreparePage_Distance_SF"], feet)
                   : Format(texts["PreparePage_Distance_Feet"], f, f + 1);
}

FieldManager::FieldManager(ShaftDataModel& dataModel, MountingQuestion& mounting, Lexicon const& lexicon)
    : m_DataModel(dataModel), m_Mounting(mounting), m_Lexicon(lexicon) {
  // Any change may concern a field. A list that stays the same is left alone, so the keypad keeps its field.
  m_Events.push_back(dataModel.UpdateNeeded.Subscribe([this](UpdateFlags) { CreateFields(); }));
  for (char const* const name : {"FirstPrepareMachine", "ShowSDistances"}) {
    m_Events.push_back(dataModel.SubscribePropertyChanged(name, [this] { CreateFields(); }));
  }
  CreateFields();
}

void FieldManager::CreateFields() {
  List fields;
  m_DataModel.IsHorizontal() ? AddMachineFields(fields) : AddVerticalFields(fields);
  int const first = m_DataModel.FirstPrepareMachine();
  int const end = std::min(first + 2, m_DataModel.CouplingCount());
  for (int i = first; i < end; ++i) AddCouplingFields(fields, i);
  for (int i = first; i < end; ++i) AddSpeedField(fields, i);

  if (fields != m_Fields) {
    beginResetModel();
    m_Fields = fields;
    endResetModel();
    RaiseChanged();
  }
  FlushCache();
  for (ModelFieldVM* const field : fields) field->Refresh();
}

void FieldManager::AddMachineFields(List& fields) {
  int const first = m_DataModel.FirstPrepareMachine();
  int const last = std::min(first + 3, m_DataModel.MachineCount()) - 1;
  for (int i = first; i <= last; ++i) {
    if (i == 0 && !m_DataModel.ShowSDistances()) continue;
    int const feet = m_DataModel.CurrentFootCount(i);
    for (int f = i == first ? 1 : 0; f <= (i == last ? feet - 1 : feet); ++f) {
      QString const text = SegmentText(f, feet);
      ModelFieldVM& field = Add(
          fields, Prefix::IndexToPrefix(i) + '-' + text, text, i * 100 + f,
          [this, i, f] { return m_DataModel.GetDistanceValue(i, f); },
          [this, i, f](double value) { m_Mounting.SetToFoot(i, f, value); });
      field.SetDescription(SegmentDescription(m_Lexicon, f, feet));
      field.SetNegatable(feet > 0 && (f == 0 || f == feet));
      if (i == 0) field.SetFocusGroup(SInputFlow);
    }
  }
}

void FieldManager::AddVerticalFields(List& fields) {
  ModelFieldVM& bolts = Add(
      fields, "Bolts", m_Lexicon["PreparePage_Bolts"], 3, [this] { return m_DataModel.Bolts(); },
      [this](double value) {
        if (std::abs(value) < MaxDistance) m_DataModel.SetBolts(static_cast<int>(value));
      });
  bolts.SetQuantity(Quantity::Number);
  bolts.SetKeyboardType(InputField::Bolt);
  Add(
      fields, "FlangeDiameter", m_Lexicon["PreparePage_Flange_Diameter"], 4,
      [this] { return m_DataModel.FlangeDiameter(); },
      [this](double value) { m_DataModel.SetFlangeDiameter(static_cast<float>(value)); })
      .SetDescription(m_Lexicon["PreparePage_Bolt_Circle_Diameter"]);
}

void FieldManager::AddCouplingFields(List& fields, int index) {
  using Distances = MountingQuestion;
  auto const add = [&](char const* name, QString const& label, char const* description, int priority, auto get,
                       auto set) {
    ModelFieldVM& field = Add(
        fields, QString::number(index) + '-' + name, label, index * 100 + priority,
        [this, index, get] { return (m_Mounting.*get)(index); },
        [this, index, set](double value) { (m_Mounting.*set)(index, value); });
    field.SetDescription(m_Lexicon[description]);
    field.SetIsRequired(true);
    field.SetNegatable(get == &Distances::SC);
  };
  TrainItemType const type = m_DataModel.Coupling(index).CouplingType();
  add("S-M", m_Lexicon["PreparePage_SM"], "PreparePage_Distance_SM", 51, &Distances::SM, &Distances::SetSM);
  if (type == TrainItemType::ShortFlex) {
    add("S-C", m_Lexicon["PreparePage_SC"], "PreparePage_Distance_SC", 52, &Distances::SC, &Distances::SetSC);
  } else if (type == TrainItemType::SpacerShaft) {
    add("S-A", "S-A", "PreparePage_Distance_SA", 53, &Distances::SC, &Distances::SetSC);
    add("A-B", "A-B", "PreparePage_Distance_AB", 54, &Distances::AB, &Distances::SetAB);
  }
}

void FieldManager::AddSpeedField(List& fields, int index) {
  ModelFieldVM& field = Add(
      fields, QString::number(index) + "-RPM", m_Lexicon["PreparePage_VeruMenu_RPM"], index * 100 + 60,
      [this, index] { return m_DataModel.Coupling(index).RPM(); },
      [this, index](double value) { m_DataModel.Coupling(index).SetRPM(value); });
  field.SetQuantity(Quantity::Frequency);
  field.SetClassification(Classification::Small);
  field.SetValidMinMaxSpan({{0, MaxSpeed}});
}

ModelFieldVM& FieldManager::Add(List& fields, QString const& key, QString const& label, int priority,
                                std::function<double()> read, std::function<void(double)> write) {
  auto& field = m_Cache[key];
  if (!field) {
    field = std::make_unique<ModelFieldVM>(std::move(read), std::move(write));
    QJSEngine::setObjectOwnership(field.get(), QJSEngine::CppOwnership);
    field->SetKey(key);
    field->SetPath("root/input/" + key);
    field->SetPriority(priority);
    field->SetFocusGroup(MainInputFlow);
    field->SetClassification(Classification::Medium);
    field->SetValidMinMaxSpan({{-MaxDistance, MaxDistance}});
  }
  field->SetLargeInfoText(label);
  field->SetResponder(m_Responder);
  return *fields.emplace_back(field.get());
}

void FieldManager::FlushCache() {
  std::erase_if(m_Cache, [this](auto& entry) {
    QString const prefix = entry.first.section('-', 0, 0);
    bool isCoupling = false;
    int const coupling = prefix.toInt(&isCoupling);
    if (isCoupling ? coupling < m_DataModel.CouplingCount()
                   : Prefix::PrefixToIndex(prefix) < m_DataModel.MachineCount())
      return false;
    m_Cache.at(entry.first).release()->deleteLater();  // its view must be destroyed first
    return true;
  });
}

bool FieldManager::HasEmptyDistance(InputFieldVM const* except) const {
  return std::ranges::any_of(m_Fields, [=](ModelFieldVM const* field) {
    return field != except && field->Quantity() == Quantity::Length && std::isnan(field->RealValue());
  });
}

ModelFieldVM* FieldManager::GetCached(QString const& key) const {
  auto const found = m_Cache.find(key);
  return found == m_Cache.end() ? nullptr : found->second.get();
}

void FieldManager::SetupFieldsLargeText(bool showLarge) {
  for (auto const& [key, field] : m_Cache) field->SetShowLargeInfoText(showLarge);
}

void FieldManager::RegisterResponderInFields(QObject* responder) {
  m_Responder = responder;
  for (ModelFieldVM* const field : m_Fields) field->SetResponder(responder);
}

}  // namespace Kavrel::Orvo::Shaft
