#pragma once

#include <QMarginsF>
#include <memory>

#include "gui/plot/model/PlotAnnotations.h"
#include "gui/plot/model/PlotSeries.h"

namespace Kavrel::Orvo {

// An ordered list of series or annotations of any subclass. A copy of the list copies them too.
template <class Base>
class PlotElements {
 public:
  PlotElements() = default;
  PlotElements(PlotElements const& other) {
    for (std::size_t i = 0; i < other.Count(); ++i) other.m_Copiers[i](other[i], *this);
  }
  PlotElements(PlotElements&&) = default;
  PlotElements& operator=(PlotElements other) {
    m_Elements.swap(other.m_Elements);
    m_Copiers.swap(other.m_Copiers);
    return *this;
  }

  // The reference stays valid when more are added, and when the list is moved.
  template <std::derived_from<Base> T>
  T& Add(T element = {}) {
    m_Copiers.push_back([](Base const& original, PlotElements& copy) { copy.Add(static_cast<T const&>(original)); });
    return static_cast<T&>(*m_Elements.emplace_back(std::make_unique<T>(std::move(element))));
  }
  void Clear() { *this = {}; }

  std::size_t Count() const { return m_Elements.size(); }
  Base& operator[](std::size_t index) { return *m_Elements.at(index); }
  Base const& operator[](std::size_t index) const { return *m_Elements.at(index); }
  // Those of one class, in order.
  template <class T = Base>
  std::vector<T const*> All() const {
    std::vector<T const*> found;
    for (auto const& element : m_Elements) {
      if (auto const* const one = dynamic_cast<T const*>(element.get())) found.push_back(one);
    }
    return found;
  }

 private:
  std::vector<std::unique_ptr<Base>> m_Elements;
  std::vector<void (*)(Base const&, PlotElements&)> m_Copiers;
};

// Shows its title and the series that have one.
struct PlotLegend {
  enum class Place { AboveRight, InsideTopLeft };

  bool IsVisible = true;
  Place Position = Place::AboveRight;
  QString Title{};
  QColor TitleColor = ColorConstants::Ink;
  double FontSize = NAN;  // NaN: the plot's default
};

// Everything that a plot shows, as a plain value: a copy can be painted on any thread (PlotPainter.h). A PlotVM shows
// it on the screen. Lengths are in view units.
struct PlotModel {
  QString Title;
  double DefaultFontSize = 17;
  QColor Background = Qt::transparent;
  // Around the plot area; the title and a legend above it take their room in addition. NaN: as much as the axes need.
  QMarginsF PlotMargins{NAN, NAN, NAN, NAN};
  PlotLegend Legend;
  // All series use the first bottom axis. A plot without a bottom or a vertical axis is drawn with a default one.
  std::vector<PlotAxis> Axes;
  PlotElements<PlotSeries> Series;
  PlotElements<PlotAnnotation> Annotations;
};

}  // namespace Kavrel::Orvo
