#pragma once

#include <QHash>
#include <QMatrix4x4>

#include "scene/models/Mesh.h"
#include "scene/models/Models.h"

namespace Kavrel::Orvo {

// Builds models from their descriptions; assets/machines/README.md explains the format.
class Catalogue {
 public:
  static constexpr char const* MODULE = "Models";

  struct Model {
    Mesh Solids;
    QMap<QString, QVector3D> Points;
    int Count = -1;
  };

  explicit Catalogue(QString const& text);

  QStringList Names() const { return m_Entries.keys(); }
  // A count of -1 takes the description's. A statement that is wrong is logged and left out.
  Model Build(QString const& name, int count) const;

 private:
  struct Word {
    QString Name;
    QList<float> Numbers;
  };
  using Statement = QList<Word>;

  void Add(Model& model, QString const& name, QMatrix4x4 const& outer, int depth) const;
  static QList<QMatrix4x4> Places(Model& model, Statement const& statement);
  static bool AddSolid(Model& model, Statement const& statement, QMatrix4x4 const& place);

  QMap<QString, QList<Statement>> m_Entries;
};

}  // namespace Kavrel::Orvo
