#pragma once

#include "calculations/shaft/IOffsetAngle.h"
#include "scene/ImageGenerator.h"

namespace Kavrel::Orvo {
class Lexicon;
class UnitAndResolutionHandler;
}  // namespace Kavrel::Orvo

namespace Kavrel::Orvo::Shaft {

class ShaftDataModel;

// The 3D pictures of the shaft reports, in every app mode. Each is drawn within the call from the data model alone,
// whatever the screen shows. Sizes are as in ImageGenerator. Without OpenGL, or for a machine that does not exist, the
// image is null. Main thread only, also the destructor.
class ShaftReportPictures {
 public:
  ShaftReportPictures(ShaftDataModel const& model, UnitAndResolutionHandler const& units, Lexicon const& lexicon)
      : m_Model(model), m_Units(units), m_Lexicon(lexicon) {}

  // The machines with their as-left misalignment.
  QImage Result(Direction plane, QSize size = {});
  // The setup, or one machine of a train, with its distances.
  QImage MachineView(std::optional<int> machine = {}, QSize size = {});
  // The setup, or one machine, from above. Null for vertical machines.
  QImage Softfoot(std::optional<int> machine = {}, QSize size = {});
  // The flange of a vertical machine from above, with its bolts numbered.
  QImage ShimView(QSize size = {});

  // What MachineView draws.
  SceneContent MachineViewContent(std::optional<int> machine = {}) const;

 private:
  void Label(Dimensions::Input& input) const;
  bool Exists(std::optional<int> machine) const;

  ShaftDataModel const& m_Model;
  UnitAndResolutionHandler const& m_Units;
  Lexicon const& m_Lexicon;
  ImageGenerator m_Generator;
};

}  // namespace Kavrel::Orvo::Shaft
