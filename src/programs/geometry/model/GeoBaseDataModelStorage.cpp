// The members of GeoBaseDataModel that read and write the stored part as a whole.

#include "persistence/session/SessionManager.h"
#include "programs/geometry/model/ConfigurationKeys.h"
#include "programs/geometry/model/GeoBaseDataModel.h"

namespace Kavrel::Orvo::GeoBase {

GeoBaseDataModel::GeoBaseDataModel(GeoAppMode mode, SessionManager& sessions)
    : BaseDataModel(sessions), Mode(mode), m_Part(sessions.CurrentSession()->GetPart<GeoBasePart>()) {
  if (!m_Part) {
    m_Part = GeoBasePart::CreateNew();
    m_Part->ReferenceMode = IsTwist() ? FlatnessReferenceMode::BestReferenceNegative : FlatnessReferenceMode::Raw;
    sessions.CurrentSession()->AddPart(m_Part);
  }
  LoadPart();
}

void GeoBaseDataModel::LoadPart() {
  if (!m_Part->Entities.empty()) m_Stored = std::dynamic_pointer_cast<CartesianEntitySO>(m_Part->Entities.front());
  if (!m_Stored) {
    m_Stored = std::make_shared<CartesianEntitySO>();
    m_Stored->XDeltas.assign(IsTwist() ? 1 : 3, NAN);
    m_Stored->YDeltas.assign(1, NAN);
    m_Stored->ShowInputFields = true;
    m_Stored->NamingConvention = IsTwist() ? NamingConvention::Alphabet : NamingConvention::ABNumbers;
    m_Stored->FoundationType = IsTwist() ? Orvo::FoundationType::FlatTable : Orvo::FoundationType::Rails;
    m_Part->Entities.insert(m_Part->Entities.begin(), m_Stored);
  }
  if (m_Stored->YDeltas.size() != Rows - 1 || m_Stored->XDeltas.empty() || m_Stored->XDeltas.size() >= MaxColumns)
    throw std::runtime_error("The stored grid has an impossible size");
  for (auto* const spacings : {&m_Stored->XDeltas, &m_Stored->YDeltas})
    std::ranges::replace_if(
        *spacings, [](double spacing) { return spacing <= 0 || std::isinf(spacing); }, NAN);

  CreateGrid();
  RestoreSections();
  SetSectionPart();
  if (m_Part->ApplicationConfiguration.empty()) {
    for (char const* const key : {ConfigurationKeys::ReferenceModes, ConfigurationKeys::NumberOfPoints,
                                  ConfigurationKeys::FoundationType, ConfigurationKeys::ReportLayout})
      m_Part->ApplicationConfiguration[key] = true;
  }
}

void GeoBaseDataModel::CreateGrid() {
  Entity.CreatePoints(Rows, static_cast<int>(m_Stored->XDeltas.size()) + 1, m_Stored->NamingConvention);
  m_Sections = IsTwist() ? TwistSectionMeasurement::CreateFromEntity(Entity)
                         : FlatnessSectionMeasurement::CreateFromEntity(Entity);
}

// Sections and points are matched by their tags, so the stored ones may be incomplete or in another order.
void GeoBaseDataModel::RestoreSections() {
  for (GeoSection& section : m_Sections) {
    auto const stored = std::ranges::find(m_Part->Sections, section.Tag, &GeoSectionSO::Tag);
    if (stored == m_Part->Sections.end()) continue;
    for (int i = 0; i < section.Count(); ++i) {
      auto const point = std::ranges::find(stored->Points, i, &GeoMeasurementPointSO::Tag);
      if (point == stored->Points.end() || !std::isfinite(point->MeasuredVValue)) continue;
      section.Points[i].MeasuredVValue = point->MeasuredVValue;
      section.Points[i].IsEarlier = point->IsEarlier;
    }
    section.SerialNumber = stored->SerialNumber;
    section.LaserSerialNumber = stored->LaserSerialNumber;
    section.Offset = std::isfinite(stored->Offset) ? stored->Offset : section.Points[0].MeasuredVValue;
  }
}

void GeoBaseDataModel::SetSectionPart() {
  m_Part->Sections.clear();
  for (GeoSection const& section : m_Sections) {
    GeoSectionSO stored{section.Tag, {}, section.SerialNumber, section.Offset, section.LaserSerialNumber};
    for (int i = 0; auto const& [point, reading, isEarlier] : section.Points)
      stored.Points.push_back({reading, i++, isEarlier});
    m_Part->Sections.push_back(std::move(stored));
  }
}

}  // namespace Kavrel::Orvo::GeoBase
