#pragma once

#include <QImage>
#include <QQmlEngine>
#include <QStringList>

#include "gallery/LiveSamples.h"
#include "gallery/PlotSamples.h"
#include "gallery/Samples.h"

namespace Kavrel::Orvo {

class SamplePageVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Gallery/SampleMeasuring.qml")
};

// The frame filled with samples, and the pages that show them: the files views/*Page.qml.
class Gallery {
 public:
  Gallery();

  static QStringList Pages();
  static QUrl Url(QString const& page);
  // The page at the size of the display unit's screen, once it has stopped changing.
  QImage Picture(QString const& page);

  QQmlEngine& Engine() { return m_Engine; }

 private:
  Clock m_Clock;
  FrameLoop m_Frames{m_Clock};
  Lexicon m_Lexicon;
  UnitAndResolutionHandler m_Units;
  Frame m_Frame;
  WorkflowViewModel m_Workflow;
  SamplePageVM m_Page;
  Samples m_Samples;
  LiveSamples m_LiveSamples;
  PlotSamples m_PlotSamples{m_Units};
  QQmlEngine m_Engine;
};

}  // namespace Kavrel::Orvo
