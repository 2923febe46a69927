#pragma once

#include <QImage>
#include <QString>

namespace Kavrel::Orvo::QRDecoder {

// The text of a QR code, Data Matrix or bar code in the image; empty when there is none. The code may be turned,
// mirrored, or light on dark. Takes some milliseconds, so call it on a worker.
QString Decode(QImage const& image);

}  // namespace Kavrel::Orvo::QRDecoder
