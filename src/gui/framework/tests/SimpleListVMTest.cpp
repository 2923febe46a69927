#include "gui/framework/lists/SimpleListVM.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <memory>

namespace Kavrel::Orvo {
namespace {

struct Reading {
  QString Comment;
};

class Readings : public ICollectionModel<Reading> {
 public:
  QList<Reading*> PointsCollection() const override {
    QList<Reading*> points;
    for (auto const& one : All) points << one.get();
    return points;
  }
  QList<int> GetDeletedPoints() const override { return Hidden; }
  void DeletePoint(int index) override {
    All.erase(All.begin() + index);
    PointsChanged();
  }
  QString GetComment(int index) const override { return All[index]->Comment; }
  void SetComment(int index, QString const& comment) override { All[index]->Comment = comment; }

  void Add(std::initializer_list<char const*> comments) {
    for (char const* const comment : comments) All.push_back(std::make_unique<Reading>(Reading{comment}));
    PointsChanged();
  }

  std::vector<std::unique_ptr<Reading>> All;
  QList<int> Hidden;
};

class SimpleListVMTest : public testing::Test {
 protected:
  SimpleListVMTest() {
    m_Model.Add({"a", "b", "c"});
    m_List.SetModel(&m_Model);
  }
  QString Rows() const {
    QStringList rows;
    for (auto const& row : m_List.PointsCollection) {
      rows << QString::number(row->PointNum()) + row->DataPoint()->Comment + (row->IsSelected() ? "*" : "");
    }
    return rows.join(' ');
  }

  bool m_UserAgrees = true;
  Readings m_Model;
  SimpleListVM<Reading, PointVM<Reading>> m_List{[this](auto const& erase) {
    if (m_UserAgrees) erase();
  }};
};

TEST_F(SimpleListVMTest, FollowsItsModelAndKeepsOneRowSelected) {
  m_List.PointsCollection.At(0)->SetIsSelected(true);
  m_List.PointsCollection.At(1)->SetIsSelected(true);
  m_Model.Add({"d", "e"});
  EXPECT_EQ(Rows(), "1a 2b* 3c 4d 5e");
  m_Model.Hidden = {2, 0, 2, 99};
  m_Model.PointsChanged();
  EXPECT_EQ(Rows(), "1b* 2d 3e");
}

TEST_F(SimpleListVMTest, ErasesAPointOnceTheUserAgrees) {
  QVariant const second = QVariant::fromValue<QObject*>(m_List.PointsCollection.At(1));
  m_UserAgrees = false;
  m_List.EraseCommand()->Execute(second);
  m_List.EraseCommand()->Execute("no row");
  EXPECT_EQ(Rows(), "1a 2b 3c");
  m_UserAgrees = true;
  m_List.EraseCommand()->Execute(second);
  EXPECT_EQ(Rows(), "1a 2c");
}

}  // namespace
}  // namespace Kavrel::Orvo
