#pragma once

#include <QQuaternion>

// From the scene's left-handed axes to the right-handed ones of Qt Quick 3D, for models and cameras alike.
namespace Kavrel::Orvo::QtAxes {

inline QVector3D Position(QVector3D position) { return {position.x(), position.y(), -position.z()}; }
inline QQuaternion Rotation(QQuaternion turn) { return {turn.scalar(), -turn.x(), -turn.y(), turn.z()}; }

}  // namespace Kavrel::Orvo::QtAxes
