// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include <QQuickItem>
#include <optional>

namespace Kavrel::Orvo {

class EllipticalPlace;

// Lays its children out on an ellipse that fills it: from the top, clockwise, at equal steps.
class EllipticalPanel : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  QML_ATTACHED(EllipticalPlace)
  Q_PROPERTY(double startAngle MEMBER m_StartAngle NOTIFY Changed)  // degrees
  Q_PROPERTY(ItemAlignment itemAlignment MEMBER m_ItemAlignment NOTIFY Changed)
  Q_PROPERTY(bool itemsFacingCenter MEMBER m_ItemsFacingCenter NOTIFY Changed)

 public:
  // Where an item sits on its point.
  enum ItemAlignment { Center, Outside, Inside };
  Q_ENUM(ItemAlignment)

  explicit EllipticalPanel(QQuickItem* parent = nullptr);
  static EllipticalPlace* qmlAttachedProperties(QObject* item);

  void LayoutItems();
  Q_SIGNAL void Changed();

 protected:
  void componentComplete() override;
  void itemChange(ItemChange change, ItemChangeData const& data) override;
  void geometryChange(QRectF const& newGeometry, QRectF const& oldGeometry) override;

 private:
  double m_StartAngle = 0;
  ItemAlignment m_ItemAlignment = Center;
  bool m_ItemsFacingCenter = false;
};

// The position of a single item: EllipticalPanel.angle: 90
class EllipticalPlace : public QObject {
  Q_OBJECT
  QML_ANONYMOUS
  Q_PROPERTY(double angle READ Angle WRITE SetAngle NOTIFY Changed)
  Q_PROPERTY(Kavrel::Orvo::EllipticalPanel::ItemAlignment alignment READ Alignment WRITE SetAlignment NOTIFY Changed)

 public:
  using QObject::QObject;

  double Angle() const { return OwnAngle.value_or(0); }
  void SetAngle(double angle);
  EllipticalPanel::ItemAlignment Alignment() const { return OwnAlignment.value_or(EllipticalPanel::Center); }
  void SetAlignment(EllipticalPanel::ItemAlignment alignment);
  Q_SIGNAL void Changed();

  std::optional<double> OwnAngle;
  std::optional<EllipticalPanel::ItemAlignment> OwnAlignment;
};

}  // namespace Kavrel::Orvo
