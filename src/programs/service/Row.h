#pragma once

#include "gui/dialogs/ButtonInfo.h"
#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo::Service {

// One line of a table: a name, a value as text, and buttons that change the value.
class Row : public VM {
  Q_OBJECT
  QML_NAMED_ELEMENT(ServiceRow)
  QML_UNCREATABLE("View models come from C++")
  Q_PROPERTY(QString Name MEMBER Name CONSTANT)
  NOTIFIED_READONLY(QString, Value)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Buttons READ GetButtons CONSTANT)

 public:
  Row(QString name, std::function<QString()> read) : Name(std::move(name)), m_Read(std::move(read)) { Update(); }
  Row(QString name, QString const& value) : Row(std::move(name), [value] { return value; }) {}
  ~Row() override { Buttons.Clear(); }  // their views are destroyed later

  void Update() { SetValue(m_Read()); }
  Row& AddButton(QString const& name, QString const& text, std::function<void()> action) {
    auto button = std::make_unique<ButtonInfo>();
    button->Name = name;
    button->Text = text;
    button->Action = new DelegateCommand([action = std::move(action)](QVariant const&) { action(); }, {}, button.get());
    Buttons.Add(std::move(button));
    return *this;
  }

  QString const Name;
  ObjectListModel<ButtonInfo> Buttons;

 private:
  ObjectListModelBase* GetButtons() { return &Buttons; }

  std::function<QString()> const m_Read;
};

}  // namespace Kavrel::Orvo::Service
