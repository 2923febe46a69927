#include "scene/models/Models.h"

#include <QCache>
#include <QFile>
#include <map>

#include "foundation/AssetsManager.h"
#include "scene/models/Catalogue.h"
#include "scene/models/Daylight.h"

// The caches here hold only what follows from the assets, which never change.
namespace Kavrel::Orvo::Models {
namespace {

using Variant = std::pair<QString, int>;

Catalogue const& Descriptions() {
  static Catalogue const catalogue = [] {
    QString text;
    for (QString const& name : AssetsManager::GetFiles("machines", "*.txt")) {
      QFile file(AssetsManager::GetFilePath(name));
      if (file.open(QIODevice::ReadOnly)) text += QString::fromUtf8(file.readAll()) + '\n';
    }
    return Catalogue(text);
  }();
  return catalogue;
}

}  // namespace

QStringList Names() { return Descriptions().Names(); }

Info const& Get(QString const& name, int count) {
  static std::map<Variant, Info> infos;
  auto const [entry, isNew] = infos.try_emplace({name, count});
  Info& info = entry->second;
  if (!isNew) return info;

  Catalogue::Model const model = Descriptions().Build(name, count);
  QVector3D const toScene(1, 1, -1);
  Bounds const box = model.Solids.Box();
  info.Box = Bounds::Around({box.Min * toScene, box.Max * toScene});
  for (auto const [point, at] : model.Points.asKeyValueRange()) info.Points[point] = at * toScene;
  info.Count = std::max(model.Count, 0);
  return info;
}

PackedMesh MeshOf(QString const& name, int count) {
  static QCache<Variant, PackedMesh> meshes(32 << 20);  // bytes
  if (PackedMesh const* const cached = meshes.object({name, count})) return *cached;

  Mesh mesh = Descriptions().Build(name, count).Solids;
  std::size_t const solidIndices = mesh.Indices.size();
  BakeDaylight(mesh, mesh.Box().Min.y() < Floor + 0.01f);
  PackedMesh const packed = PackedMesh::From(mesh, solidIndices);
  meshes.insert({name, count}, new PackedMesh(packed), packed.Vertices.size() + packed.Indices.size());
  return packed;
}

}  // namespace Kavrel::Orvo::Models
