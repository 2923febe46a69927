#pragma once

#include <map>

#include "gui/framework/ObjectListModel.h"
#include "programs/shaft/prepare/ModelFieldVM.h"

namespace Kavrel::Orvo {
class Lexicon;
}

namespace Kavrel::Orvo::Shaft {

class ShaftCoupling;
class MountingQuestion;
class ShaftDataModel;

// The input fields of the prepare page, as a list for its view: the distances of the machines and couplings in sight,
// their speeds, or the flange of a vertical machine. A field's key names its value, such as "B-M-F1" or "0-S-M"; the
// scene places the field by it.
class FieldManager : public ObjectListModelBase {
 public:
  static constexpr char const* MainInputFlow = "root/shaft/prepare/inputflow";
  static constexpr char const* SInputFlow = "root/shaft/prepare/sinputflow";
  static constexpr double MaxDistance = 999'000;  // mm
  static constexpr double MaxSpeed = 500;         // Hz

  FieldManager(ShaftDataModel& dataModel, MountingQuestion& mounting, Lexicon const& lexicon);

  std::vector<ModelFieldVM*> const& Fields() const { return m_Fields; }
  int Count() const override { return static_cast<int>(m_Fields.size()); }
  QObject* At(int index) const override { return index >= 0 && index < Count() ? m_Fields[index] : nullptr; }
  // Null for a key that has not been shown, or whose machine or coupling was removed.
  ModelFieldVM* GetCached(QString const& key) const;

  // Of the machines and couplings in sight.
  bool HasEmptyDistance(InputFieldVM const* except = nullptr) const;

  void CreateFields();
  void SetupFieldsLargeText(bool showLarge);
  void RegisterResponderInFields(QObject* responder);

 private:
  using List = std::vector<ModelFieldVM*>;

  void AddMachineFields(List& fields);
  void AddVerticalFields(List& fields);
  void AddCouplingFields(List& fields, int index);
  void AddSpeedField(List& fields, int index);
  // Appends the field of that key. A new field is created as a distance.
  ModelFieldVM& Add(List& fields, QString const& key, QString const& label, int priority, std::function<double()> read,
                    std::function<void(double)> write);
  void FlushCache();

  ShaftDataModel& m_DataModel;
  MountingQuestion& m_Mounting;
  Lexicon const& m_Lexicon;
  std::map<QString, std::unique_ptr<ModelFieldVM>> m_Cache;
  List m_Fields;
  QPointer<QObject> m_Responder;
  std::vector<Subscription> m_Events;
};

}  // namespace Kavrel::Orvo::Shaft
