#pragma once

#include "foundation/NotifyPropertyChangedBase.h"
#include "persistence/files/FileMeta.h"

namespace Kavrel::Orvo {

// Lets files through by their tags: those with at least one of `any` and with each of `all`. Empty lists let all pass.
class FileMetaFilter : public NotifyPropertyChangedBase {
  Q_OBJECT
  Q_PROPERTY(bool HasFilter READ HasFilter NOTIFY HasFilterChanged)

 public:
  // Raised by every change of the filter, so that lists filter again.
  bool HasFilter() const { return !m_Any.isEmpty() || !m_All.isEmpty(); }
  Q_SIGNAL void HasFilterChanged();

  bool PassesFilter(FileMeta const& meta) const;
  bool IsFilterSet(QString const& tag) const { return m_Any.contains(tag) || m_All.contains(tag); }

  void Any(QStringList const& tags) {
    Change([&] { m_Any = tags; });
  }
  void AnyAdditive(QStringList const& tags) {
    Change([&] { m_Any += tags; });
  }
  void All(QStringList const& tags) {
    Change([&] { m_All = tags; });
  }
  void UnsetFilter(QString const& tag) {
    Change([&] { m_Any.removeOne(tag), m_All.removeOne(tag); });
  }
  void Clear() {
    Change([&] { m_Any.clear(), m_All.clear(); });
  }

 private:
  void Change(auto const& change) {
    change();
    NotifyPropertyChanged("HasFilter");
  }

  QStringList m_Any;
  QStringList m_All;
};

}  // namespace Kavrel::Orvo
