#include "app/host/MediaHost.h"

#include <QDir>
#include <QFileInfo>
#include <QGuiApplication>
#include <QMediaDevices>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QQuickWindow>
#include <QSignalMapper>
#include <QStandardPaths>

#include "app/host/MultimediaCamera.h"
#include "platform/RuntimeDevice.h"

namespace Kavrel::Orvo {

MediaHost::~MediaHost() { delete m_Picker; }

std::vector<CameraDescription> MediaHost::Cameras() const {
  std::vector<CameraDescription> cameras;
  for (QCameraDevice const& device : QMediaDevices::videoInputs()) {
    cameras.push_back({QString::fromUtf8(device.id()), device.position() == QCameraDevice::FrontFace});
  }
  return cameras;
}

std::unique_ptr<HostCamera> MediaHost::OpenCamera(QString const& name) {
  for (QCameraDevice const& device : QMediaDevices::videoInputs()) {
    if (device.id() != name.toUtf8()) continue;
    return std::make_unique<MultimediaCamera>(device, [this](QString const& text) { CameraErrorOccurred(text); });
  }
  return nullptr;
}

bool MediaHost::PickImage() {
  // The dialog is too small for gloves: on a display unit the caller shows the image selector.
  if (!RuntimeDevice(*this).IsThirdParty()) return false;
  QWindow* const window = QGuiApplication::topLevelWindows().value(0);
  QQmlEngine* const engine = window ? qmlEngine(window) : nullptr;
  if (!engine) return false;
  if (!m_Picker) {
    // Qt 6.4 has its file dialog in QML and in Qt Widgets only.
    QQmlComponent dialog(engine);
    dialog.setData("import QtQuick.Dialogs\nFileDialog { nameFilters: ['PNG, JPEG (*.png *.jpg *.jpeg *.PNG *.JPG)'] }",
                   {});
    if (!dialog.isReady()) return false;
    QString const pictures =
        QStandardPaths::locate(QStandardPaths::PicturesLocation, {}, QStandardPaths::LocateDirectory);
    m_Picker = dialog.createWithInitialProperties(
        {{"parentWindow", QVariant::fromValue(window)},
         {"currentFolder", QUrl::fromLocalFile(pictures.isEmpty() ? QDir::homePath() : pictures)}});
    if (!m_Picker) return false;
    m_Picker->setParent(window);
    // The dialog's class is private, so its signal is known by name only.
    auto* const relay = new QSignalMapper(m_Picker);
    relay->setMapping(m_Picker, 0);
    QObject::connect(m_Picker, SIGNAL(accepted()), relay, SLOT(map()));
    QObject::connect(relay, &QSignalMapper::mappedInt,
                     [this] { HandOver(m_Picker->property("selectedFile").toUrl().toLocalFile()); });
  }
  return QMetaObject::invokeMethod(m_Picker, "open");
}

void MediaHost::HandOver(QString const& path) {
  constexpr int MaxSize = 1920;
  m_Copies.emplace();
  if (!m_Copies->isValid()) return ImagePicked({});
  QString const copy = m_Copies->filePath(QFileInfo(path).fileName());
  // If this fails the copy is missing, and the receiver reports a picture that cannot be read.
  ResizeImage(path, copy, MaxSize);
  ImagePicked(copy);
}

}  // namespace Kavrel::Orvo
