#pragma once

#include <QColor>
#include <QObject>

#define NAMED_COLOR(Name, ...)                 \
  Q_PROPERTY(QColor Name MEMBER Name CONSTANT) \
                                               \
 public:                                       \
  static inline QColor const Name{__VA_ARGS__};

namespace Kavrel::Orvo {

// The system's colours by name, for C++, views and the templates of reports. Pages take theirs from Theme, which gives
// them a role.
class ColorConstants : public QObject {
  Q_OBJECT
  NAMED_COLOR(BackgroundLight, 241, 242, 233)
  NAMED_COLOR(Background, 216, 214, 195)
  NAMED_COLOR(ActiveBright, 236, 182, 0)
  NAMED_COLOR(ActiveBackground, 247, 216, 110)
  NAMED_COLOR(SignalYellow, 255, 255, 0)
  NAMED_COLOR(SignalOrange, 255, 153, 0)
  NAMED_COLOR(BackgroundAccent, 107, 106, 97)
  NAMED_COLOR(BackgroundAccentDisabled, 128, 128, 128)
  NAMED_COLOR(ActiveBrightAccent, 57, 57, 57)
  NAMED_COLOR(Ink, 46, 46, 43)
  NAMED_COLOR(WarningBright, 255, 54, 0)
  NAMED_COLOR(WarningBackground, 251, 182, 158)
  NAMED_COLOR(OkBright, 51, 204, 51)
  NAMED_COLOR(OkBackground, 183, 237, 98)
  NAMED_COLOR(BackgroundIcon, 140, 107, 98)
  NAMED_COLOR(BackgroundIconExcel, 207, 208, 182)
  NAMED_COLOR(TransparentWhite, 255, 255, 255, 0)
  NAMED_COLOR(TransparentBlack, 0, 0, 0, 0)
  NAMED_COLOR(FieldBackground, 207, 206, 182)
  NAMED_COLOR(GrayBackground, 225, 231, 221)
  NAMED_COLOR(SelectionBlue, 0, 178, 255)
};

}  // namespace Kavrel::Orvo
