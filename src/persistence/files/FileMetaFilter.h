#pragma once

#include <array>

#include "foundation/NotifyPropertyChangedBase.h"
#include "persistence/files/FileMeta.h"

namespace Kavrel::Orvo {

// Lets files through by their tags. Each condition asks for one of its tags; without tags it lets all pass.
class FileMetaFilter : public NotifyPropertyChangedBase {
  Q_OBJECT
  Q_PROPERTY(bool HasFilter READ HasFilter NOTIFY HasFilterChanged)

 public:
  enum Condition { Kind, Program, Label };

  // Raised by every change of the filter, so that lists filter again.
  bool HasFilter() const { return m_Tags != Conditions(); }
  Q_SIGNAL void HasFilterChanged();

  bool PassesFilter(FileMeta const& meta) const;
  bool IsFilterSet(QString const& tag) const { return (m_Tags[Kind] + m_Tags[Program] + m_Tags[Label]).contains(tag); }

  void Set(Condition condition, QStringList const& tags) {
    m_Tags[condition] = tags;
    NotifyPropertyChanged("HasFilter");
  }
  void Clear() {
    m_Tags = {};
    NotifyPropertyChanged("HasFilter");
  }

 private:
  using Conditions = std::array<QStringList, 3>;
  Conditions m_Tags;
};

}  // namespace Kavrel::Orvo
