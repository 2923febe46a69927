#pragma once

#include "gui/framework/ForViews.h"
#include "gui/framework/ObjectListModel.h"
#include "scene/SceneContent.h"

namespace Kavrel::Orvo {

class FrameLoop;
class SceneNode;

// One 3D picture on the screen: SceneView { scene: … }. A split view has two of them.
class Scene : public QObject {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Nodes READ Nodes CONSTANT)
  // Counts the changes of the objects other than moves.
  Q_PROPERTY(int Revision MEMBER m_Revision NOTIFY revised)

 public:
  explicit Scene(FrameLoop& frames, QObject* parent = nullptr);
  ~Scene() override;

  // May be called in every frame: only what has changed visibly is drawn again. The camera glides to new settings,
  // or jumps with `quickCamera`.
  void Show(SceneContent content, bool quickCamera = false);
  // What was last passed to Show.
  SceneContent const& Content() const { return m_Content; }
  // The object as it is drawn now, on its way to the state in Content. Null when there is none.
  SceneObject const* Shown(QString const& name) const;

  ObjectListModelBase* Nodes() const;

  // For viewports. The argument of Changed is `quickCamera`.
  Event<bool> Changed;
  Event<double> Ticked;  // seconds since the last frame
  Q_SIGNAL void revised();

 private:
  void Tick();
  void Revise();
  SceneNode* Node(QString const& name) const;

  FrameLoop& m_Frames;
  double m_LastTime;
  int m_Revision = 0;
  SceneContent m_Content;
  std::unique_ptr<ObjectListModel<SceneNode>> m_Nodes;
  Subscription m_Frame;
};

}  // namespace Kavrel::Orvo
