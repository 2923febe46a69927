#pragma once

#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

struct FileServices;

// Asks what a feedback e-mail is about, then opens it with the log files, addressed to the maker's support.
class SendFeedbackVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Files/SendFeedback.qml")
  Q_PROPERTY(QStringList Types READ Types CONSTANT)
  // One of Types; empty until the user has chosen.
  NOTIFIED_READONLY(QString, Type)
  COMMAND(SelectIssueCommand, [this](QVariant const& type) {
    if (Types().contains(type.toString())) SetType(type.toString());
    RefreshCommands();
  })
  COMMAND(
      NextCommand, [this] { Next(); }, [this] { return !Type().isEmpty(); })

 public:
  SendFeedbackVM(FileServices& services, QStringList files) : m_Services(services), m_Files(std::move(files)) {}

  QStringList Types() const { return {"Program", "Detector", "Other", "Feedback"}; }

 private:
  void Next();

  FileServices& m_Services;
  QStringList const m_Files;
};

}  // namespace Kavrel::Orvo
