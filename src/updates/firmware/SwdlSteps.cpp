#include "updates/firmware/SwdlSteps.h"

namespace Kavrel::Orvo {
namespace {

// Numbers travel as signed values; the bus sends their 32 bits.
std::int32_t Signed(qint64 value) { return static_cast<std::int32_t>(value); }

// The metadata blocks follow one another from address 0.
SwdlSector MetadataOf(SwdlFile const& file, SwdlApplication const& application) {
  auto const index = &application - file.Applications.data();
  return {static_cast<std::uint32_t>(index * SwdlApplication::MetadataSize), application.Metadata};
}

void AddChunks(SwdlSteps& steps, SwdlStep::Kind kind, SwdlSector const& sector, int chunkSize) {
  for (qsizetype offset = 0; offset < sector.Data.size(); offset += chunkSize) {
    QByteArray const chunk = sector.Data.mid(offset, chunkSize);
    QString const range = QString::asprintf("%08X%08X", static_cast<unsigned>(chunk.size()),
                                            static_cast<unsigned>(sector.Address + offset));
    QString const digits = QString::fromLatin1(chunk.toHex().toUpper());
    if (kind == SwdlStep::ReadBack)
      steps.push_back({kind, "p.em.data", range, digits, chunk.size()});
    else
      steps.push_back({kind, "p.em.data", QString(range + digits), 0, chunk.size()});
  }
}

}  // namespace

SwdlSteps StoreSteps(SwdlFile const& file, int sectorSize, int chunkSize) {
  SwdlSteps steps;
  auto const store = [&](SwdlSector const& sector) {
    if (sector.Address % sectorSize == 0) steps.push_back({SwdlStep::Command, "p.em.erase", Signed(sector.Address)});
    AddChunks(steps, SwdlStep::Command, sector, chunkSize);
  };
  for (auto const& application : file.Applications) {
    steps.push_back({SwdlStep::Notify, "p.em.prepare", Signed(application.Length + SwdlApplication::MetadataSize)});
    for (auto const& sector : application.Sectors) store(sector);
    store(MetadataOf(file, application));
  }
  return steps;
}

SwdlSteps VerifySteps(SwdlFile const& file, bool withChecksum, int chunkSize) {
  SwdlSteps steps;
  for (auto const& application : file.Applications) {
    if (withChecksum) {
      QString const range = QString("%1,%2").arg(Signed(application.Address)).arg(Signed(application.Length));
      steps.push_back({SwdlStep::Checksum, "p.em.checksum", range, Signed(application.Checksum), application.Length});
    } else {
      for (auto const& sector : application.Sectors) AddChunks(steps, SwdlStep::ReadBack, sector, chunkSize);
    }
    // Frames carry no sequence number, so a doubled answer can confirm a write that never arrived.
    AddChunks(steps, SwdlStep::ReadBack, MetadataOf(file, application), chunkSize);
  }
  return steps;
}

SwdlSteps ActivateSteps() {
  constexpr int Running = 1, Invalid = 3;
  return {{SwdlStep::Command, "p.swdla.state", std::nullopt, Running},
          {SwdlStep::Command, "p.swdla.state", Invalid, Running},
          {SwdlStep::Reboot, "p.swdla.boot", 0}};
}

}  // namespace Kavrel::Orvo
