#include "programs/shaft/model/ShaftMeasurementInstance.h"

#include <QFileInfo>

#include "foundation/Log.h"
#include "foundation/types/MathA.h"
#include "persistence/document/HorizontalShaftPart.h"
#include "persistence/session/Session.h"
#include "platform/EnumName.h"
#include "programs/shaft/model/CalcObjectSync.h"
#include "programs/shaft/model/MethodFacts.h"
#include "programs/shaft/model/ShaftDataModel.h"
#include "programs/shaft/model/quality/ShaftQualityModel.h"

namespace Kavrel::Orvo::Shaft {

// At nearly the same angle, the noise of the readings would be most of the result.
static bool AreAtThreeAngles(std::vector<OffsetAngleDataPair> const& pairs,
                             OffsetAngleDataPoint OffsetAngleDataPair::*detector) {
  std::vector<double> angles;
  for (OffsetAngleDataPair const& pair : pairs) {
    double const angle = (pair.*detector).Angle;
    bool const isNew = std::ranges::all_of(angles, [angle](double other) {
      return MathA::AngleDiff(angle, other) > ShaftMeasurementInstance::SweepAngleThreshold;
    });
    if (isNew) angles.push_back(angle);
  }
  return angles.size() > 2;
}

static bool HavePosition(std::vector<DetectorValuePair> const& values, MeasurementMethod method) {
  if (values.size() < 3) return false;
  auto const pairs = CreateOffsetAngleDataPairs(values, method, 0);
  OffsetAngle solver;
  solver.SetMeasurementPoints(pairs);
  auto const& [stationary, movable] = solver.Position_Ychannel();
  return !std::isnan(stationary.X + movable.X) && AreAtThreeAngles(pairs, &OffsetAngleDataPair::Stationary) &&
         AreAtThreeAngles(pairs, &OffsetAngleDataPair::Movable);
}

ShaftMeasurementInstance::ShaftMeasurementInstance(ShaftMeasurementData& backend, ShaftMeasurement& parent,
                                                   ShaftDataModel& model)
    : m_BackEnd(backend),
      m_Parent(parent),
      m_Model(model),
      m_Values(backend.MeasurementData, &backend, model.Session()),
      m_Adjustments(backend.AdjustmentData, nullptr, model.Session()),
      m_ValuesChanged(m_Values.CollectionChanged.Subscribe([this](bool) {
        m_SweepStart.reset();
        m_HasPosition.reset();
      })) {
  UpdateMethod(false);
  m_Quality = std::make_shared<ShaftQualityModel>(*this, model);
  if (Method() == MeasurementMethod::UncoupledSweep && ValuesCount() < 3) m_Values.Clear();
}

ShaftMeasurementInstance::~ShaftMeasurementInstance() = default;

void ShaftMeasurementInstance::SetMethod(MeasurementMethod value) {
  if (IsReadOnly() || value == Method() || ValuesCount() > 0) return;
  m_BackEnd.Method = value;
  UpdateMethod(true);
  InstanceChanged();
}

void ShaftMeasurementInstance::SetExclude(bool value) {
  if (!IsReadOnly() && SetField(m_BackEnd.Exclude, value, "Exclude")) InstanceChanged();
}

void ShaftMeasurementInstance::SetIsOutdated(bool value) {
  if (!IsReadOnly() && std::exchange(m_BackEnd.IsOutdated, value) != value) InstanceChanged();
}

bool ShaftMeasurementInstance::IsCutShort() const {
  constexpr double GoodRange = 95;  // about 166 degrees
  return m_BackEnd.IsUnfinished && m_Quality->SweepQualityProvider().RotationAngleQuality() < GoodRange;
}

void ShaftMeasurementInstance::SetIsUnfinished(bool value) {
  if (!IsReadOnly() && std::exchange(m_BackEnd.IsUnfinished, value) != value) InstanceChanged();
}

OffsetAngleDistances ShaftMeasurementInstance::Distances() const {
  ShaftCoupling const& coupling = m_Model.Coupling(Index());
  return {HasOwnDistances() ? m_BackEnd.SM : coupling.SM(), m_Model.IsDetachedCardan() ? 0 : EarlierSC(coupling.SC()),
          coupling.AB()};
}

float ShaftMeasurementInstance::ZeroInclinometer() const { return m_Model.ZeroInclinometer(); }

double ShaftMeasurementInstance::EarlierSC(double now) const {
  if (!HasOwnDistances()) return now;
  if (!std::isnan(m_BackEnd.SC)) return m_BackEnd.SC;
  // The coupling has got another type since. S was as far away from its present place as for the type before.
  return now + m_BackEnd.OtherSC - m_Model.Part().Couplings.at(Index()).OtherSC;
}

bool ShaftMeasurementInstance::IsReadOnly() const { return !m_Removed.empty() || m_Model.IsLocked(); }

std::optional<QDateTime> ShaftMeasurementInstance::MeasurementTime() const {
  return m_Values.First() ? m_Values.First()->TimeStamp : std::nullopt;
}

double ShaftMeasurementInstance::PsdFixtureOffset() const {
  DetectorValuePair const* const first = m_Values.First();
  return first ? (first->Unit1value.PsdFixtureOffset + first->Unit2value.PsdFixtureOffset) / 2 : 0;
}

std::span<DetectorValuePair const> ShaftMeasurementInstance::ActiveValuesCollection() const {
  if (!m_SweepStart) {
    m_SweepStart = StartSweepIndex();
    Log::Trace(MODULE, u"Sweep index is now {0}", static_cast<int>(*m_SweepStart));
  }
  return std::span(m_Values.Values()).subspan(*m_SweepStart);
}

bool ShaftMeasurementInstance::CanCalculateResult() const {
  // A sweep is checked when it ends. During one, this would be calculated with each pair.
  if (ValuesCount() < 3 || Method() == MeasurementMethod::Sweep) return ValuesCount() > 2;
  if (!m_HasPosition) m_HasPosition = HavePosition(m_Values.Values(), Method());
  return *m_HasPosition;
}

bool ShaftMeasurementInstance::CanRemoveValue(int index) const {
  auto others = m_Values.Values();
  std::erase_if(others, [index](DetectorValuePair const& pair) { return pair.Index == index; });
  return HavePosition(others, Method());
}

// The last value before both detectors have turned.
std::size_t ShaftMeasurementInstance::StartSweepIndex() const {
  auto const& values = m_Values.Values();
  if (Method() != MeasurementMethod::Sweep || values.size() <= 3) return 0;
  auto const hasTurned = [](DetectorValue const& a, DetectorValue const& b) {
    return MathA::AngleDiff(a.Incl, b.Incl) > SweepAngleThreshold;
  };
  for (std::size_t i = 1; i < values.size(); ++i) {
    if (hasTurned(values[i].SUnit(), values[0].SUnit()) && hasTurned(values[i].MUnit(), values[0].MUnit()))
      return i - 1;
  }
  return 0;
}

void ShaftMeasurementInstance::UpdateMethod(bool forceNewStorage) {
  QString const old = m_BackEnd.DataStorage;
  StorageLevel const level = FactsOf(Method()).Storage;
  if (level == StorageLevel::None) {
    m_Values.ClearDataStorage();
  } else if (forceNewStorage || old.isEmpty()) {
    m_BackEnd.Detectors.clear();
    m_Values.SetDataStorage(GenerateDataStorageName(), level);
  } else {
    m_Values.SetDataStorage(old, level);
  }
  if (forceNewStorage && !old.isEmpty()) m_Model.Session().RemoveAttachment(old);
}

// Sweeps and uncoupled sweeps share one numbering.
QString ShaftMeasurementInstance::GenerateDataStorageName() const {
  qint64 number = 0;
  for (ShaftMeasurementData const& record : m_Parent.MeasurementData) {
    if (FactsOf(record.Method).Storage == StorageLevel::None || record.DataStorage.isEmpty()) continue;
    bool isNumber = false;
    qint64 const used = QFileInfo(record.DataStorage).completeBaseName().toInt(&isNumber);
    number = isNumber ? used + 1 : 0;
  }
  for (;; ++number) {
    QString const name = QStringLiteral("/%1/%2.csv").arg(EnumName(Method())).arg(number);
    bool const isNamed = std::ranges::count(m_Parent.MeasurementData, name, &ShaftMeasurementData::DataStorage) > 0;
    if (!isNamed && !m_Model.Session().GetAttachmentFileRef(name)) return name;
  }
}

void ShaftMeasurementInstance::RemoveFromDocument() {
  if (!m_BackEnd.DataStorage.isEmpty()) m_Model.Session().RemoveAttachment(m_BackEnd.DataStorage);
  m_Values.Detach();
  m_Adjustments.Detach();
  auto& records = m_Parent.MeasurementData;
  m_Removed.splice(m_Removed.end(), records,
                   std::ranges::find_if(records, [this](auto const& record) { return &record == &m_BackEnd; }));
}

}  // namespace Kavrel::Orvo::Shaft
