#pragma once

#include "gui/dialogs/sidebar/SidebarMenuVM.h"

// The kinds of side-menu items. Titles and instructions are keys of texts; loading a value never writes it back.
namespace Kavrel::Orvo {

// Runs something.
class SidebarCommandVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/Dialogs/SidebarCommand.qml")
  COMMAND(Command, [this] { m_Action(); })

 public:
  SidebarCommandVM(std::function<void()> action, QString const& componentName, QString const& icon,
                   QString const& titleKey, std::function<QString()> descriptionCallback = {})
      : SideMenuItemBase(componentName, icon, titleKey, std::move(descriptionCallback)), m_Action(std::move(action)) {}

 private:
  std::function<void()> m_Action;
};

// On or off.
class SidebarToggleVM : public SideMenuItemBase {
  Q_OBJECT
  VIEW("Orvo/Dialogs/SidebarToggle.qml")
  Q_PROPERTY(bool IsChecked READ IsChecked WRITE SetIsChecked NOTIFY IsCheckedChanged)
  COMMAND(ToggleCommand, [this] { SetIsChecked(!IsChecked()); })

 public:
  SidebarToggleVM(std::function<void(bool)> setCallback, std::function<bool()> loadCallback,
                  QString const& componentName, QString const& icon, QString const& titleKey,
                  std::function<QString()> descriptionCallback = {});

  bool IsChecked() const { return m_IsChecked; }
  void SetIsChecked(bool isChecked);
  void OnEnter() override { Load(); }

  Q_SIGNAL void IsCheckedChanged();

 private:
  void Load() { SetField(m_IsChecked, m_LoadCallback(), "IsChecked"); }

  std::function<void(bool)> m_SetCallback;
  std::function<bool()> m_LoadCallback;
  bool m_IsChecked = false;
};

// Base of the items that are filled in.
class SideBarInputBase : public SideMenuItemBase {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(QString, Instruction)
  // Extra ones below the input: ButtonInfo objects.
  NOTIFIED(QVariantList, Buttons)

 public:
  SideBarInputBase(QString const& componentName, QString const& icon, QString const& titleKey,
                   QString const& instructionKey)
      : SideMenuItemBase(componentName, icon, titleKey), m_Instruction(instructionKey) {}
};

// A number, in system units here and in the user's on the screen.
class DoubleInputVM : public SideBarInputBase {
  Q_OBJECT
  VIEW("Orvo/Dialogs/DoubleInput.qml")
  Q_CLASSINFO("RegisterEnumClassesUnscoped", "false")
  Q_PROPERTY(double Number READ Number WRITE SetNumber NOTIFY NumberChanged)
  NOTIFIED(Kavrel::Orvo::Quantity, Quantity)
  NOTIFIED(Kavrel::Orvo::Classification, Classification)

 public:
  DoubleInputVM(UnitText const& units, std::function<void(double)> setCallback, std::function<double()> loadCallback,
                Kavrel::Orvo::Quantity quantity, Kavrel::Orvo::Classification classification,
                QString const& componentName, QString const& icon, QString const& titleKey,
                QString const& instructionKey);

  // The number as it is typed, and the unit; empty for NaN.
  QString Description() const override;
  double Number() const { return m_Number; }
  void SetNumber(double number);
  void OnEnter() override { Load(m_LoadCallback()); }

  Q_SIGNAL void NumberChanged();

 private:
  bool Load(double number);

  UnitText const& m_Units;
  std::function<void(double)> m_SetCallback;
  std::function<double()> m_LoadCallback;
  double m_Number = UnitText::None;
};

// A text.
class StringInputVM : public SideBarInputBase {
  Q_OBJECT
  VIEW("Orvo/Dialogs/StringInput.qml")
  Q_PROPERTY(QString Input READ Input WRITE SetInput NOTIFY InputChanged)
  Q_PROPERTY(bool IsProposed MEMBER IsProposed CONSTANT)

 public:
  StringInputVM(std::function<void(QString const&)> setCallback, std::function<QString()> loadCallback,
                QString const& componentName, QString const& icon, QString const& titleKey,
                QString const& instructionKey);

  QString Description() const override { return m_Input; }
  QString const& Input() const { return m_Input; }
  void SetInput(QString const& input);
  void OnEnter() override { Load(m_LoadCallback()); }

  // The user has not typed the text: typing replaces it. Its view asks once, when it opens.
  bool IsProposed = false;

  Q_SIGNAL void InputChanged();

 private:
  bool Load(QString const& input);

  std::function<void(QString const&)> m_SetCallback;
  std::function<QString()> m_LoadCallback;
  QString m_Input;
};

// One of several fixed texts. Input is the selected text; if it is not in the list, none is selected.
class RadioButtonInputVM : public StringInputVM {
  Q_OBJECT
  VIEW("Orvo/Dialogs/RadioButtonInput.qml")
  Q_PROPERTY(QStringList Items MEMBER m_Items CONSTANT)

 public:
  RadioButtonInputVM(std::function<void(QString const&)> setCallback, std::function<QString()> loadCallback,
                     QStringList items, QString const& componentName, QString const& icon, QString const& titleKey,
                     QString const& instructionKey)
      : StringInputVM(std::move(setCallback), std::move(loadCallback), componentName, icon, titleKey, instructionKey),
        m_Items(std::move(items)) {}

  QString Description() const override { return m_Items.contains(Input()) ? Input() : QString(); }

 private:
  QStringList m_Items;
};

}  // namespace Kavrel::Orvo
