#pragma once

#include "gui/controls/drawing/Drawing.h"
#include "gui/framework/ViewModelBase.h"

namespace Kavrel::Orvo {

// Asks for the name of the PDF and an optional signature.
class SignatureDialogVM : public ViewModelBase {
  Q_OBJECT
  VIEW("Orvo/Reports/SignatureDialog.qml")
  NOTIFIED(QString, Name)
  Q_PROPERTY(Kavrel::Orvo::Drawing* Signature READ Signature CONSTANT)
  COMMAND(
      SaveCommand, [this] { Save(); }, [this] { return ValidName(); })
  COMMAND(
      ClearCommand, [this] { m_Signature.Clear(); }, [this] { return HasSignature(); })

 public:
  // The signature is a PNG, or empty when nothing was drawn.
  using SaveAction = std::function<void(QString const& name, QByteArray const& signature)>;

  SignatureDialogVM(QString const& name, SaveAction save) : m_Name(name), m_Save(std::move(save)) {
    connect(this, &SignatureDialogVM::NameChanged, this, &SignatureDialogVM::RefreshCommands);
    connect(&m_Signature, &Drawing::CanvasChanged, this, &SignatureDialogVM::RefreshCommands);
  }

  Drawing* Signature() { return &m_Signature; }
  bool HasSignature() const { return !m_Signature.IsEmpty(); }
  bool ValidName() const { return !m_Name.trimmed().isEmpty(); }

 private:
  void Save() {
    if (!ValidName()) return;
    RequestClose();  // first: a word that is still being typed then reaches the name
    m_Save(m_Name, HasSignature() ? m_Signature.GetData() : QByteArray());
  }

  SaveAction const m_Save;
  Drawing m_Signature;
};

}  // namespace Kavrel::Orvo
