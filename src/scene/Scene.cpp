#include "scene/Scene.h"

#include "platform/FrameLoop.h"
#include "scene/view/SceneNode.h"

namespace Kavrel::Orvo {

Scene::Scene(FrameLoop& frames, QObject* parent)
    : QObject(parent),
      m_Frames(frames),
      m_LastTime(frames.Time()),
      m_Nodes(std::make_unique<ObjectListModel<SceneNode>>(this)),
      m_Frame(frames.Frame.Subscribe([this] { Tick(); })) {
  connect(m_Nodes.get(), &ObjectListModelBase::CountChanged, this, &Scene::Revise);
}

Scene::~Scene() {
  m_Nodes->Clear();  // views let go of their nodes first
}

ObjectListModelBase* Scene::Nodes() const { return m_Nodes.get(); }

void Scene::Show(SceneContent content, bool quickCamera) {
  if (content == m_Content && !quickCamera) return;
  m_Content = std::move(content);
  for (int i = m_Nodes->Count() - 1; i >= 0; --i)
    if (!Content().Find(m_Nodes->At(i)->Shown().Name)) m_Nodes->RemoveAt(i);
  for (SceneObject const& object : Content().Objects) {
    if (SceneNode* const node = Node(object.Name)) {
      node->ChangeTo(object);
      continue;
    }
    SceneNode const& added = m_Nodes->Add(std::make_unique<SceneNode>(object, this));
    connect(&added, &SceneNode::tinted, this, &Scene::Revise);
    connect(&added, &SceneNode::reshaped, this, &Scene::Revise);
  }
  Changed(quickCamera);
}

SceneObject const* Scene::Shown(QString const& name) const {
  SceneNode const* const node = Node(name);
  return node ? &node->Shown() : nullptr;
}

SceneNode* Scene::Node(QString const& name) const {
  for (auto const& node : *m_Nodes)
    if (node->Shown().Name == name) return node.get();
  return nullptr;
}

void Scene::Revise() {
  ++m_Revision;
  Q_EMIT revised();
}

void Scene::Tick() {
  double const elapsed = m_Frames.Time() - std::exchange(m_LastTime, m_Frames.Time());
  double const seconds = std::max(elapsed, 1. / FrameLoop::FramesPerSecond);
  for (auto const& node : *m_Nodes) node->Advance(seconds);
  Ticked(seconds);
}

}  // namespace Kavrel::Orvo
