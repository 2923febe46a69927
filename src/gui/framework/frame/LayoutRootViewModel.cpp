#include "gui/framework/frame/LayoutRootViewModel.h"

#include <malloc.h>

#include <QFile>
#include <QRegularExpression>

#include "foundation/Log.h"
#include "foundation/log/LogEvents.h"
#include "gui/framework/look/EngineSingleton.h"

namespace Kavrel::Orvo {

static constexpr double CounterInterval = 1;  // seconds

LayoutRootViewModel::LayoutRootViewModel(Lexicon& lexicon, FrameLoop& frames, Sizes const& sizes)
    : Frames(frames),
      m_Lexicon(lexicon),
      m_LeftSide(sizes.LeftSidebarMinWidth()),
      m_RightSide(sizes.RightSidebarMinWidth()),
      m_LanguageChanged(
          lexicon.OnChangeLanguage.Subscribe([this] { SetCurrentLang(m_Lexicon.CurrentLanguageCode()); })) {
  m_CurrentLang = lexicon.CurrentLanguageCode();
  auto const update = [this] { SetShowErrorIcon(IsDeveloperMode() && m_HasErrors); };
  connect(this, &LayoutRootViewModel::IsDeveloperModeChanged, update);
  connect(&Log::Events(), &LogEvents::ExceptionLogged, this, [this, update] {
    m_HasErrors = m_HasErrors || IsDeveloperMode();
    update();
  });
  connect(&Log::Events(), &LogEvents::ExceptionsCleared, this, [this, update] {
    m_HasErrors = false;
    update();
  });
}

LayoutRootViewModel::~LayoutRootViewModel() {
  Frames.Cancel(m_FPSTicket);
  Frames.Cancel(m_MemTicket);
}

LayoutRootViewModel* LayoutRootViewModel::create(QQmlEngine* engine, QJSEngine*) {
  return Provided<LayoutRootViewModel>(engine);
}

void LayoutRootViewModel::SetViewModel(QObject* content) {
  m_ViewModel = content;
  Log::Trace("LayoutRootViewModel", u"ViewModel updated: {0}", content ? content->metaObject()->className() : "");
  NotifyPropertyChanged("ViewModel");
}

void LayoutRootViewModel::OpenCloseSidebar(bool isOpen, SidebarTarget target, QObject* content) {
  SidebarVM& sidebar = GetSidebarVMForTarget(target);
  if (content) sidebar.SetContentModel(content);
  sidebar.SetIsOpen(isOpen);
}

void LayoutRootViewModel::CloseSidebar(SidebarTarget target) {
  OpenCloseSidebar(false, target);
  SetSidebarOverlayIsVisible(false);
}

void LayoutRootViewModel::SetFocusRing(bool show, double size) {
  SetFocusRingSize(size);
  SetFocusRingIsShowing(show);
}

void LayoutRootViewModel::ToggleFPS() {
  if (FPSUpdateRunning()) {
    Frames.Cancel(std::exchange(m_FPSTicket, 0));
  } else {
    m_FPSTicket = Frames.Repeat(
        [this, frames = Frames.FrameCount(), time = Frames.Time()]() mutable {
          double const elapsed = Frames.Time() - std::exchange(time, Frames.Time());
          SetFPSCount((Frames.FrameCount() - std::exchange(frames, Frames.FrameCount())) / elapsed);
        },
        CounterInterval);
  }
  NotifyPropertyChanged("FPSUpdateRunning");
}

void LayoutRootViewModel::ToggleMem() {
  if (MemUpdateRunning()) {
    Frames.Cancel(std::exchange(m_MemTicket, 0));
  } else {
    m_MemTicket =
        Frames.Repeat([this] { SetMemCount(Format(u"Heap {0}M PSS {1}M", mallinfo2().uordblks / 1'000'000, PSS())); },
                      CounterInterval);
  }
  NotifyPropertyChanged("MemUpdateRunning");
}

int LayoutRootViewModel::PSS() {
  QFile file("/proc/self/smaps_rollup");
  if (!file.open(QIODevice::ReadOnly)) return -1;
  static QRegularExpression const line("^Pss:\\s+(\\d+) kB", QRegularExpression::MultilineOption);
  auto const match = line.match(QString::fromLatin1(file.readAll()));
  return match.hasMatch() ? match.captured(1).toInt() / 1000 : -1;
}

}  // namespace Kavrel::Orvo
