#include "gui/files/pictures/ImagePopup.h"

#include "foundation/ThreadHelper.h"
#include "foundation/units/UnitOfMeasurement.h"
#include "gui/dialogs/popups/DialogBuilder.h"
#include "gui/files/FileServices.h"

namespace Kavrel::Orvo {

static QString ThermalText(float kelvin) {
  double const celsius = UnitOfMeasurement(UnitDegreeKelvin).ToSystem(kelvin);
  if (ThermalExif::Round(celsius) == std::numeric_limits<float>::lowest()) return "-";
  // Adding 0 turns -0 into 0.
  auto const number = [](double value) { return QString::number(ThermalExif::Round(value) + 0.0F, 'g', 7); };
  return number(kelvin) + "K (" + number(celsius) + "°C)";
}

ImagePopup::ImagePopup(FileServices const& services, QString const& path)
    : m_FullPath(path), m_FileName(QFileInfo(path).fileName().simplified()), m_Services(services) {
  Photo.Load(services.Background, path, {1920, 1920});
  if (path.isEmpty()) return;
  services.Background.RunAsync([path] { return ExifReader::ParseFile(path, ExifReader::Tag::MakerNote); },
                               [self = QPointer(this)](std::optional<ThermalExif> const& data) {
                                 if (!self) return;
                                 self->m_ThermalData = data;
                                 self->SetDisplayExif(data.has_value());
                               });
}

void ImagePopup::ShowThermalData() const {
  Lexicon const& texts = m_Services.Lexicon;
  auto const& data = m_ThermalData;
  QString const message =
      data ? Format(texts["ImagePopup_Exif_Body"], data->AppVersion, data->SerialNumber,
                    ThermalText(data->MaxTemperature), ThermalText(data->MinTemperature),
                    ThermalText(data->SpotTemperature), data->Emissivity, ThermalText(data->BackgroundTemperature))
           : Format(texts["ImagePopup_Exif_Missing"], FullPath());
  AlertDialogBuilder(m_Services.Popups).Title(texts["ImagePopup_Exif_Header"]).Message(message).Show();
}

void ShowImageInPopup(FileServices const& services, QString const& path) {
  Log::Debug(ImagePopup::MODULE, u"Trying to open image: {0}", path);
  services.Popups.Show(std::make_unique<ImagePopup>(services, path));
}

}  // namespace Kavrel::Orvo
