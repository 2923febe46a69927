#pragma once

#include <QUrl>

#include "gui/framework/ViewModelBase.h"
#include "updates/SoftwareBundleService.h"
#include "updates/releases/UpdateManager.h"

namespace Kavrel::Orvo {

// One software update on the system page.
class UpdateItemVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(QString, Name)
  NOTIFIED(QString, Type)
  NOTIFIED(QString, Description)
  NOTIFIED(bool, IsAvailable)
  NOTIFIED(bool, IsOnline)
  // Of a download, 0 to 1.
  NOTIFIED(double, Progress)
  NOTIFIED(bool, ProgressVisible)
};

// A bundle on the USB stick.
class FileUpdateItemVM : public UpdateItemVM {
 public:
  explicit FileUpdateItemVM(SoftwareBundleInfo const& bundle) : Bundle(bundle) {
    SetName(bundle.Name);
    SetType(bundle.Type);
    SetDescription(bundle.Description);
    SetIsAvailable(bundle.IsAvailable);
  }

  SoftwareBundleInfo const Bundle;
};

// A release of the application.
class OnlineUpdateItemVM : public UpdateItemVM {
 public:
  explicit OnlineUpdateItemVM(OnlineUpdate& model) : Model(model) {
    SetName(model.Name);
    SetType(model.Provider);
    SetIsOnline(true);
    connect(&model, &OnlineUpdate::StateChanged, this, &OnlineUpdateItemVM::Follow);
    connect(&model, &OnlineUpdate::ProgressChanged, this, &OnlineUpdateItemVM::Follow);
    Follow();
  }

  OnlineUpdate& Model;

 private:
  void Follow() {
    SetIsAvailable(Model.State() == OnlineUpdateState::Available);
    SetProgressVisible(Model.State() == OnlineUpdateState::Downloading);
    SetProgress(Model.Progress());
  }
};

// Another application on the display unit.
class AndroidAppVM : public VM {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(QString, Name)
  NOTIFIED(QString, Package)
  NOTIFIED(QString, Activity)
  // Empty without a picture file.
  NOTIFIED(QUrl, Icon)
};

}  // namespace Kavrel::Orvo
