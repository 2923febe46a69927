// Only tests use this file: no page or program needs it, and measurements do not depend on it.
#pragma once

#include <QQuickItem>

namespace Kavrel::Orvo {

// Steps through a short list of texts. The owner keeps the value: value: vm.X; onStepped: value => vm.X = value
class SpinnerBase : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString value MEMBER m_Value NOTIFY Changed)
  Q_PROPERTY(QStringList source MEMBER m_Source NOTIFY Changed)
  // Continues at the other end.
  Q_PROPERTY(bool wrap MEMBER m_Wrap NOTIFY Changed)
  Q_PROPERTY(bool canGoUp READ CanGoUp NOTIFY Changed)
  Q_PROPERTY(bool canGoDown READ CanGoDown NOTIFY Changed)
  // The longest text, for the width.
  Q_PROPERTY(QString maxValue READ MaxValue NOTIFY Changed)

 public:
  explicit SpinnerBase(QQuickItem* parent = nullptr) : QQuickItem(parent) {}

  bool CanGoUp() const;
  bool CanGoDown() const;
  QString MaxValue() const;
  Q_INVOKABLE void Up();
  Q_INVOKABLE void Down();

  Q_SIGNAL void Changed();
  Q_SIGNAL void stepped(QString const& value);

 private:
  void StepTo(qsizetype index);

  QString m_Value;
  QStringList m_Source;
  bool m_Wrap = false;
};

}  // namespace Kavrel::Orvo
