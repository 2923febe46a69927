#include "programs/framework/SimpleListVM.h"

#include "foundation/texts/Lexicon.h"
#include "gui/dialogs/Dialogs.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "persistence/session/SessionManager.h"
#include "platform/CompositeFormat.h"
#include "programs/framework/Alerts.h"
#include "programs/framework/dialogs/NotesVM.h"

namespace Kavrel::Orvo {

void SimpleListVMBase::Follow(PointVMBase& row) {
  connect(&row, &PointVMBase::IsSelectedChanged, this, [this, &row] {
    if (!row.IsSelected()) return;
    for (int i = 0; i < GetPointsCollection()->Count(); ++i) {
      auto* const other = static_cast<PointVMBase*>(GetPointsCollection()->At(i));
      if (other != &row) other->SetIsSelected(false);
    }
  });
}

void SimpleListVMBase::Erase(PointVMBase* row) {
  if (!row || m_Services.Sessions.IsLocked()) return;
  ConfirmDialogBuilder(m_Services.Dialogs.Popups, Yes::Deletes)
      .Title(Format(m_Services.Lexicon["ValuesPage_DeleteValue_Title"], row->PointNum()))
      .Message(m_Services.Lexicon["ValuesPage_DeleteValue_Body"])
      .OnOk([self = QPointer(this), row = QPointer(row)](Dialog&) {
        if (self && row) self->DeletePoint(row->PointNum() - 1);
      })
      .Show();
}

void SimpleListVMBase::EditComment(PointVMBase* row) {
  if (!row) return;
  QString const comment = GetComment(row->PointNum() - 1);
  if (GetPointsCollection()->Count() > MaxCommentedRows) {
    if (comment.isEmpty() && !m_Services.Sessions.IsLocked()) {
      return ShowAlert(m_Services, "ListView_Comment_CommentNotAllowed",
                       "ListView_Comment_CommentNotAllowedDescription");
    }
    AlertDialogBuilder(m_Services.Dialogs.Popups)
        .Title(m_Services.Lexicon["ListView_Comment_Title"])
        .Message(comment)
        .Show();
    return;
  }
  auto editor = std::make_unique<CommentVM>(m_Services.Sessions, comment);
  CommentVM const& edited = *editor;
  PopupWindow& popup = m_Services.Dialogs.Popups.Show(std::move(editor));
  // At once, not after the fade: the program may end with the popup.
  m_CommentClosed = popup.SubscribePropertyChanged("IsOpen", [this, &edited, row = QPointer(row)] {
    if (!row) return;
    SetComment(row->PointNum() - 1, edited.Text());
    row->SetNoteText(edited.Text());
  });
}

}  // namespace Kavrel::Orvo
