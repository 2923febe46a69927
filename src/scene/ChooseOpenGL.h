#pragma once

namespace Kavrel::Orvo {

// Makes OpenGL ES the default where OpenGL is older than 3, which draws no models: small graphics chips offer both. Call
// it before the first window is made.
void ChooseOpenGL();

}  // namespace Kavrel::Orvo
