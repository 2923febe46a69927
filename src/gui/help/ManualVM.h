#pragma once

#include "gui/framework/ObjectListModel.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

struct ManualSection {
  QString Title;
  QString Html;
  QStringList Anchors;
};

class ManualSectionVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(QString, Title)
  NOTIFIED(QString, Html)
};

// The viewer of the manual: the list of chapters, and the sections of the open one.
class ManualVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Help/ManualView.qml")
  NOTIFIED_READONLY(QStringList, Chapters)
  NOTIFIED_READONLY(int, ChapterIndex, -1)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Sections READ GetSections CONSTANT)
  // The section that a bookmark or link has led to; -1 when the chapter was opened as a whole.
  NOTIFIED_READONLY(int, SectionIndex, -1)

 public:
  // Takes a page as tools/pack-manual writes it.
  explicit ManualVM(QString const& page);

  Q_INVOKABLE void OpenChapter(int index) { Open(index, -1); }
  // Follows the fragment of the address; to the manual's start when the page has no such anchor.
  Q_INVOKABLE void OpenLink(QString const& address);

  ObjectListModel<ManualSectionVM> Sections;

  // The view scrolls to the section, or to the top.
  Q_SIGNAL void opened();

 private:
  ObjectListModelBase* GetSections() { return &Sections; }
  void Open(int chapter, int section);

  std::vector<std::vector<ManualSection>> m_Contents;  // the first section of each chapter has the chapter's title
};

}  // namespace Kavrel::Orvo
