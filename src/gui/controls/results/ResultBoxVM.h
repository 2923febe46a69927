#pragma once

#include <QColor>
#include <memory>

#include "foundation/NotifyPropertyChangedBase.h"
#include "gui/controls/results/ResultChannel.h"
#include "gui/framework/ForViews.h"

namespace Kavrel::Orvo {

class ShaftCouplingToleranceTable;

// One result of a coupling as text, with its icon and the colour of its grade. The owner assigns all values.
class ResultBoxVM : public NotifyPropertyChangedBase {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(QString, InfoText, "Default Text")
  NOTIFIED(QString, Result)
  NOTIFIED(QString, ResultIcon)
  NOTIFIED(QString, ToleranceIcon)
  NOTIFIED(int, IconScaleX, 0)
  NOTIFIED(int, IconScaleY, 0)
  Q_PROPERTY(int ToleranceValue READ ToleranceValue WRITE SetToleranceValue NOTIFY ToleranceValueChanged)
  Q_PROPERTY(QColor ToleranceBrush READ ToleranceBrush NOTIFY ToleranceValueChanged)
  Q_PROPERTY(bool NoToleranceColor READ NoToleranceColor NOTIFY ToleranceValueChanged)
  // The lexicon key of the table's word for the grade; empty when the value is not graded.
  Q_PROPERTY(QString ToleranceTextKey READ ToleranceTextKey NOTIFY ToleranceValueChanged)

 public:
  using Table = std::shared_ptr<ShaftCouplingToleranceTable const>;

  // The table may be null.
  ResultBoxVM(Table tolTable, Orvo::ResultChannel resultChannel, bool isLeft)
      : ResultChannel(resultChannel), IsLeft(isLeft), m_Table(std::move(tolTable)) {}

  Orvo::ResultChannel const ResultChannel;
  bool const IsLeft;

  void SetTable(Table table);
  int ToleranceValue() const { return m_ToleranceValue; }
  void SetToleranceValue(int value);
  QColor ToleranceBrush() const;
  bool NoToleranceColor() const;
  QString ToleranceTextKey() const;

  Q_SIGNAL void ToleranceValueChanged();

 private:
  void NotifyColors();

  Table m_Table;
  int m_ToleranceValue = -100;  // no grade has this value, so the first one is always raised
};

}  // namespace Kavrel::Orvo
