#include "programs/service/advertising/AdvertisingGraphVM.h"

#include "devices/services/devices/DeviceManager.h"
#include "foundation/texts/Lexicon.h"
#include "gui/plot/PlotStyler.h"
#include "platform/Host.h"

namespace Kavrel::Orvo::Service {

void AdvertisingGraphVM::OnEnter() {
  Items.Clear();
  PlotModel model;
  model.Axes = {{.Position = AxisPosition::Bottom, .Title = Services.Lexicon["Service_Advertising_Time"], .Minimum = 0},
                {.Title = Services.Lexicon["Service_Advertising_Rate"], .Minimum = 0, .MaximumPadding = 0.1}};
  PlotStyler::Shape(model);
  Graph.Show(std::move(model));
  m_StartTime = Services.Frames.Time();

  WhileShown(m_Model.NewSerialFound,
             [this](std::int32_t serial) { Items.Add(std::make_unique<AdvertisingItemVM>(serial)); });
  WhileShown(m_Model.StatisticsUpdated, [this] { UpdateGraph(); });
  m_Model.OnEnter();
  Services.DeviceManager.StartListing();  // keeps the radio scanning, also when no slot needs it
}

void AdvertisingGraphVM::OnExit() {
  Services.DeviceManager.StopListing();
  m_Model.OnExit();
  ServicePage::OnExit();
}

void AdvertisingGraphVM::UpdateGraph() {
  SetHasRadio(Services.Host.IsBluetoothEnabled());
  double const time = Services.Frames.Time() - m_StartTime;
  for (auto const& item : Items) {
    if (!item->IncludeInGraph()) {
      item->Line = nullptr;
      continue;
    }
    if (!item->Line) {
      item->Line = &Graph.Model.Series.Add<LineSeries>();
      item->Line->Title = QString::number(item->Serial);
    }
    item->Line->Points.emplace_back(time, m_Model.GetAdvertisingRate(item->Serial));
  }
  Graph.InvalidatePlot();
}

void AdvertisingGraphVM::ClearGraph() {
  for (auto const& item : Items) item->Line = nullptr;
  Graph.Model.Series.Clear();
  Graph.InvalidatePlot();
}

}  // namespace Kavrel::Orvo::Service
