#pragma once

#include <QAbstractListModel>

#include "foundation/Log.h"
#include "gui/framework/ForViews.h"

namespace Kavrel::Orvo {

// The rows of the log viewer. There can be thousands, so they are no objects.
class LogItems : public QAbstractListModel {
  Q_OBJECT
  FOR_VIEWS

 public:
  std::vector<LogLine> const& Lines() const { return m_Lines; }
  void Reset(std::vector<LogLine> lines) {
    beginResetModel();
    m_Lines = std::move(lines);
    endResetModel();
  }

  int rowCount(QModelIndex const& parent = {}) const override {
    return parent.isValid() ? 0 : static_cast<int>(m_Lines.size());
  }
  QHash<int, QByteArray> roleNames() const override {
    return {{TimeStamp, "timeStamp"}, {Level, "logLevel"}, {Module, "module"}, {Message, "message"}};
  }
  QVariant data(QModelIndex const& index, int role) const override {
    LogLine const& line = m_Lines.at(index.row());
    return role == TimeStamp ? line.Time : role == Level ? line.LevelName() : role == Module ? line.Module : line.Text;
  }

 private:
  enum Role { TimeStamp = Qt::UserRole, Level, Module, Message };

  std::vector<LogLine> m_Lines;
};

}  // namespace Kavrel::Orvo
