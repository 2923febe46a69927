#include "scene/view/SceneNode.h"

#include <algorithm>
#include <cmath>

#include "scene/view/QtAxes.h"

namespace Kavrel::Orvo {
namespace {

// Any move redraws the whole view, so the jitter of live values is left out: less than a third of a pixel.
bool LooksTheSame(Pose const& a, Pose const& b) {
  for (QVector3D const point : {QVector3D(), QVector3D(3, 0, 0), QVector3D(0, 2, 0), QVector3D(0, 0, 1)})
    if (a.Map(point).distanceToPoint(b.Map(point)) > 0.003f) return false;
  return true;
}

bool HasSameTint(SceneObject const& a, SceneObject const& b) {
  return a.Paint == b.Paint && a.Haze == b.Haze && a.Alpha == b.Alpha;
}

QColor MixedColor(QColor from, QColor to, float t) {
  return QColor::fromRgbF(std::lerp(from.redF(), to.redF(), t), std::lerp(from.greenF(), to.greenF(), t),
                          std::lerp(from.blueF(), to.blueF(), t));
}

}  // namespace

SceneNode::SceneNode(SceneObject const& object, QObject* parent) : QObject(parent), m_Shown(object), m_Target(object) {}

QVector3D SceneNode::Position() const { return QtAxes::Position(m_Shown.Place.Position); }
QQuaternion SceneNode::Rotation() const { return QtAxes::Rotation(m_Shown.Place.Rotation); }

bool SceneNode::IsTranslucent() const {
  auto const isPartial = [](QColor const& color) { return color.alpha() > 0 && color.alpha() < 255; };
  return m_Shown.Alpha < 1 || (m_Shown.Arc && std::ranges::any_of(m_Shown.Arc->Colors, isPartial));
}

void SceneNode::ChangeTo(SceneObject const& object) {
  if (object == m_Target) return;
  if (!HasSameTint(object, m_Target)) {
    m_FadeStart = m_Shown;
    m_Faded = 0;
  }
  if (object.Place != m_Target.Place) {
    m_MoveStart = m_Shown.Place;
    m_Moved = 0;
  }
  m_Target = object;
  if (object.FadeTime <= 0) m_Faded = 1;
  if (object.MoveTime <= 0) m_Moved = 1;
  Draw(m_Target);
}

void SceneNode::Advance(double seconds) {
  if (m_Faded >= 1 && m_Moved >= 1) return;
  if (m_Faded < 1) m_Faded += seconds / m_Target.FadeTime;
  if (m_Moved < 1) m_Moved += seconds / m_Target.MoveTime;
  Draw(m_Target);
}

void SceneNode::Draw(SceneObject next) {
  if (float const t = m_Faded; t < 1) {
    next.Paint = MixedColor(m_FadeStart.Paint, next.Paint, t);
    next.Haze = std::lerp(m_FadeStart.Haze, next.Haze, t);
    next.Alpha = std::lerp(m_FadeStart.Alpha, next.Alpha, t);
  }
  if (m_Moved < 1) {
    float const t = 1 - std::exp2(-10 * m_Moved);
    next.Place = {m_MoveStart.Position + (next.Place.Position - m_MoveStart.Position) * t,
                  QQuaternion::slerp(m_MoveStart.Rotation, next.Place.Rotation, t),
                  m_MoveStart.Scale + (next.Place.Scale - m_MoveStart.Scale) * t};
  }
  if (m_Target.MoveTime <= 0 && LooksTheSame(next.Place, m_Shown.Place)) next.Place = m_Shown.Place;

  SceneObject const old = std::exchange(m_Shown, next);
  if (old.Model != next.Model || old.Count != next.Count || old.Arc != next.Arc || old.Surface != next.Surface)
    Q_EMIT reshaped();
  if (old.Place != next.Place || old.IsMirrored != next.IsMirrored) Q_EMIT moved();
  if (!HasSameTint(old, next) || old.HasShadow != next.HasShadow || old.Arc != next.Arc) Q_EMIT tinted();
}

}  // namespace Kavrel::Orvo
