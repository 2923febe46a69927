#include "gui/dialogs/popups/DialogBuilder.h"

namespace Kavrel::Orvo {

AlertDialogBuilder& AlertDialogBuilder::ButtonLabel(QString const& label) {
  m_ButtonLabel = label;
  return *this;
}

AlertDialogBuilder& AlertDialogBuilder::ButtonIcon(QString const& icon) {
  m_ButtonIcon = icon;
  return *this;
}

QPointer<Dialog> AlertDialogBuilder::Show() {
  if (m_Dialog->Suppress()) return {};
  m_Dialog->SetShowCloseButton(false);
  m_Dialog->AddButton("ok", m_ButtonLabel.isEmpty() ? Text("AlertDialog_Buttons_Ok") : m_ButtonLabel, m_ButtonIcon,
                      std::move(m_OnOk));
  return ShowDialog();
}

ConfirmDialogBuilder& ConfirmDialogBuilder::OnCancel(std::function<void()> action) {
  m_OnCancel = std::move(action);
  return *this;
}

QPointer<Dialog> ConfirmDialogBuilder::Show() {
  auto const cancel = std::make_shared<std::function<void()>>(std::move(m_OnCancel));
  auto const runCancel = [cancel] {
    if (auto const action = std::exchange(*cancel, nullptr)) action();
  };
  bool const deletes = m_Effect == Yes::Deletes;
  auto const runOk = [cancel, ok = m_OnOk](Dialog& dialog) {
    *cancel = nullptr;
    if (ok) ok(dialog);
  };
  m_Dialog->AddButton("yes", Text("ConfirmDialog_Buttons_Yes"), deletes ? "Icon.Delete" : "Icon.Ok", runOk).Deletes =
      deletes;
  m_Dialog->AddButton("no", Text("ConfirmDialog_Buttons_No"), "Icon.Cancel", [runCancel](Dialog&) { runCancel(); });
  m_OnClose = runCancel;
  return ShowDialog();
}

DialogBuilder& DialogBuilder::AddButton(QString const& label, Dialog::Action command, QString const& icon,
                                        QString const& name) {
  m_Dialog->AddButton(name, label, icon, std::move(command));
  return *this;
}

DialogBuilder& DialogBuilder::AddDeletion(QString const& label, Dialog::Action command) {
  m_Dialog->AddButton({}, label, "Icon.Delete", std::move(command)).Deletes = true;
  return *this;
}

QPointer<Dialog> DialogBuilder::Show() {
  m_Dialog->SetWidthOfScreen(0.7);
  return ShowDialog();
}

}  // namespace Kavrel::Orvo
