#pragma once

#include "devices/services/messages/MessageProxy.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// Reads and writes any property of any device by name, for developers.
class PropertyReadWrite : public ViewModelBase {
  Q_OBJECT
  FOR_VIEWS
  NOTIFIED(int, Serial, 17181)
  NOTIFIED(QString, Property, "psd0.V.value")
  // The kind of the last value, and of the one to write.
  NOTIFIED(QString, Type, "Double")
  NOTIFIED_READONLY(QString, Value)
  NOTIFIED(QString, NewValue)
  Q_PROPERTY(QStringList WritableTypes READ WritableTypes CONSTANT)
  Q_PROPERTY(int TypeIndex READ TypeIndex NOTIFY TypeChanged)  // among the writable ones; -1: cannot be written
  Q_PROPERTY(bool IsRepeating READ IsRepeating WRITE SetIsRepeating NOTIFY IsRepeatingChanged)
  COMMAND(ReadCommand, [this] { Read(); })
  COMMAND(WriteCommand, [this] { Write(); })

 public:
  explicit PropertyReadWrite(IMessageProxy& proxy);
  ~PropertyReadWrite() override { SetIsRepeating(false); }

  QStringList WritableTypes() const { return {"Double", "String", "Boolean", "Int32"}; }

  int TypeIndex() const { return static_cast<int>(WritableTypes().indexOf(Type())); }

  // The first read of a device only connects it, so that a single one may show nothing.
  bool IsRepeating() const { return m_Repeating != 0; }
  void SetIsRepeating(bool isRepeating);
  Q_SIGNAL void IsRepeatingChanged();

  void OnExit() override { SetIsRepeating(false); }

 private:
  void Read();
  void Write();
  void OnMessage(Message const& message);

  IMessageProxy& m_Proxy;
  FrameLoop::Ticket m_Repeating = 0;
  Subscription m_Messages;
};

}  // namespace Kavrel::Orvo
