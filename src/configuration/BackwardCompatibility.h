#pragma once

#include "platform/xml/XmlElement.h"

namespace Kavrel::Orvo {

// The first generations of the software wrote class names under another root.
struct BackwardCompatibility {
  static QString ModifyRealType(QString text) { return text.replace("Ostrevo.", "Kavrel.Orvo."); }

  // Brings the class names in a whole document up to date.
  static void ModifyRealType(XmlElement& element) {
    for (auto& [name, value] : element.Attributes) {
      if (name == XmlElement::RealType && value.startsWith(u"Ostrevo.")) value = ModifyRealType(value);
    }
    for (XmlElement& child : element.Children) ModifyRealType(child);
  }
};

}  // namespace Kavrel::Orvo
