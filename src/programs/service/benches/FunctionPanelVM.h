#pragma once

#include "programs/service/Row.h"

namespace Kavrel::Orvo {
class Function;
class IDevice;
class Lexicon;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Service {

// The values of one function of a device, and the writes that a technician needs. It follows the device from OnEnter to
// OnExit; the device must live for as long.
class FunctionPanelVM : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  // Such as "Tilt".
  Q_PROPERTY(QString Name MEMBER Name CONSTANT)
  Q_PROPERTY(Kavrel::Orvo::ObjectListModelBase* Rows READ GetRows CONSTANT)

 public:
  FunctionPanelVM(QString name, IDevice& device, Function& function)
      : Name(std::move(name)), m_Device(device), m_Function(function) {}
  ~FunctionPanelVM() override { Rows.Clear(); }  // their views are destroyed later

  void OnEnter() override;

  QString const Name;
  ObjectListModel<Row> Rows;

 private:
  ObjectListModelBase* GetRows() { return &Rows; }

  IDevice& m_Device;
  Function& m_Function;
};

// A panel for each function that the device has.
std::vector<std::unique_ptr<FunctionPanelVM>> MakeFunctionPanels(IDevice& device, Lexicon const& lexicon);

}  // namespace Kavrel::Orvo::Service
