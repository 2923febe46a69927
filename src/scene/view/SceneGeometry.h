#pragma once

#include <QPointer>
#include <QQuick3DGeometry>

#include "scene/view/SceneNode.h"

namespace Kavrel::Orvo {

// The mesh of a node. Subset 0 is the object, subset 1 its shadow on the floor, if it has one.
class SceneGeometry : public QQuick3DGeometry {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Kavrel::Orvo::SceneNode* node READ Node WRITE SetNode NOTIFY nodeChanged)

 public:
  using QQuick3DGeometry::QQuick3DGeometry;

  SceneNode* Node() const { return m_Node; }
  void SetNode(SceneNode* node);
  Q_SIGNAL void nodeChanged();

 private:
  void Rebuild();

  QPointer<SceneNode> m_Node;
};

}  // namespace Kavrel::Orvo
