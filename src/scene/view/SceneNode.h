#pragma once

#include <QObject>

#include "gui/framework/ForViews.h"
#include "scene/SceneContent.h"

namespace Kavrel::Orvo {

// One object as it is drawn, on its way to the state last asked for. Its properties have the axes of Qt Quick 3D.
class SceneNode : public QObject {
  Q_OBJECT
  FOR_VIEWS
  Q_PROPERTY(QVector3D Position READ Position NOTIFY moved)
  Q_PROPERTY(QQuaternion Rotation READ Rotation NOTIFY moved)
  Q_PROPERTY(QVector3D Scale READ Scale NOTIFY moved)
  Q_PROPERTY(QColor Paint READ Paint NOTIFY tinted)
  Q_PROPERTY(float Haze READ Haze NOTIFY tinted)
  Q_PROPERTY(float Alpha READ Alpha NOTIFY tinted)
  Q_PROPERTY(float Shadow READ Shadow NOTIFY tinted)
  Q_PROPERTY(bool IsTranslucent READ IsTranslucent NOTIFY tinted)
  Q_PROPERTY(bool IsFlat READ IsFlat NOTIFY tinted)

 public:
  explicit SceneNode(SceneObject const& object, QObject* parent = nullptr);

  SceneObject const& Shown() const { return m_Shown; }
  // A new fade or move starts from where the running one is.
  void ChangeTo(SceneObject const& object);
  void Advance(double seconds);

  QVector3D Position() const;
  QQuaternion Rotation() const;
  QVector3D Scale() const { return m_Shown.Place.Scale * QVector3D(1, 1, m_Shown.IsMirrored ? -1 : 1); }
  QColor Paint() const { return m_Shown.Paint; }
  float Haze() const { return m_Shown.Haze; }
  float Alpha() const { return m_Shown.Alpha; }
  float Shadow() const { return m_Shown.HasShadow ? m_Shown.Alpha * (1 - m_Shown.Haze) : 0; }
  bool IsTranslucent() const;
  bool IsFlat() const { return m_Shown.Arc || m_Shown.Surface; }

  Q_SIGNAL void moved();
  Q_SIGNAL void tinted();
  Q_SIGNAL void reshaped();

 private:
  void Draw(SceneObject next);

  SceneObject m_Shown, m_Target, m_FadeStart;
  Pose m_MoveStart;
  double m_Faded = 1, m_Moved = 1;  // 0 to 1
};

}  // namespace Kavrel::Orvo
