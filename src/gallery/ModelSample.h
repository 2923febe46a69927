#pragma once

#include "platform/FrameLoop.h"
#include "scene/Scene.h"

namespace Kavrel::Orvo {

// A scene with one model.
class ModelSample : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Kavrel::Orvo::Scene* scene READ ShownScene CONSTANT)
  Q_PROPERTY(QString name MEMBER m_Name NOTIFY changed)
  Q_PROPERTY(int count MEMBER m_Count NOTIFY changed)
  Q_PROPERTY(bool isMirrored MEMBER m_IsMirrored NOTIFY changed)

 public:
  explicit ModelSample(QObject* parent = nullptr) : QObject(parent) {
    connect(this, &ModelSample::changed, this, [this] {
      if (m_Name.isEmpty()) return;
      m_Scene.Show({.Objects{{.Name = "Sample", .Model = m_Name, .Count = m_Count, .IsMirrored = m_IsMirrored}},
                    .Camera{.Yaw = m_IsMirrored ? 210.f : -30.f, .Pitch = 20}});
    });
  }

  Scene* ShownScene() { return &m_Scene; }
  Q_SIGNAL void changed();

 private:
  Clock m_Clock;
  FrameLoop m_Frames{m_Clock};
  Scene m_Scene{m_Frames};
  QString m_Name;
  int m_Count = -1;
  bool m_IsMirrored = false;
};

}  // namespace Kavrel::Orvo
