#pragma once

#include <functional>
#include <memory>
#include <typeindex>
#include <vector>

#include "platform/xml/XmlElement.h"
#include "platform/xml/XmlText.h"

namespace Kavrel::Orvo {

// Stored objects as XML and back. Each stored class is a plain struct with one member table beside it, which serves
// reading and writing:
//
//   struct Machine {
//     QString Name;
//     int Bolts = 4;
//     std::map<int, double> Distances;
//     std::vector<int> LockedFeet;
//     std::optional<ToleranceTable> Tolerances;      // absent, or a class with a table of its own
//     std::vector<std::shared_ptr<Part>> Parts;      // polymorphic: see XmlTypes
//   };
//   void DescribeXml(XmlTable<Machine>& xml);        // in the header
//
//   void DescribeXml(XmlTable<Machine>& xml) {       // in the source file, in the order in which members are written
//     xml.Attribute("Name", &Machine::Name);
//     xml.Attribute("Bolts", &Machine::Bolts).Optional();
//     xml.Map("Distances", &Machine::Distances, "Distance", "Index", "Value");
//     xml.List("LockedFeet", &Machine::LockedFeet, "FootIndex").Optional();
//     xml.Element("Tolerances", &Machine::Tolerances).Optional();
//     xml.List("Parts", &Machine::Parts, "Part");
//   }
//
//   QByteArray const bytes = ToXml(machine);
//   auto const machine = FromXml<Machine>(bytes);    // throws XmlError
//
// Members are found by name, in any order; unknown ones are ignored. A missing member makes the whole document invalid,
// unless it is Optional(): then it keeps the default that the struct gives it.
// An empty optional or a null pointer is written as an empty element or text, and is read back as such.
// For a value with a getter and a setter, pass both instead of the member. With a getter alone it is only written.
// Never change names, forms or order: the files of all earlier versions have them.

template <class T>
class XmlTable;
template <class Base>
class XmlTypes;

// How one member is written: the table's row.
struct XmlForm {
  enum class Kind { Attribute, Element, Items };

  QString Name;  // of the attribute, the element, or each item
  Kind Form = Kind::Element;
  bool IsRequired = true;
  QString Owner{};         // the child element that carries the attribute
  QString TextFormat{};    // "F3", "o"
  QString Separator{};     // of a joined list
  QString Item{};          // the name of each item of a list or pair of a map
  QString Key{}, Value{};  // a map's attributes; without: child elements Key and Value
  QString RealTypeName{};

  XmlForm& Optional() { return IsRequired = false, *this; }
  // The attribute belongs to the child element of this name.
  XmlForm& Of(QString const& element) { return Owner = element, *this; }
  XmlForm& Format(QString const& format) { return TextFormat = format, *this; }
  // Writes the full class name, for a member that earlier versions declared with an interface but that has one class.
  XmlForm& RealType(QString const& name) { return RealTypeName = name, *this; }
};

// The classes that a polymorphic pointer may hold, with their full names in the files:
//
//   void DescribeXml(XmlTypes<Part>& types) {
//     types.Add<PumpPart>("Kavrel.Orvo.Serialization.PumpPart");
//   }
//
// An element without a type is read as the base, unless that is abstract.
template <class Base>
class XmlTypes {
 public:
  template <std::derived_from<Base> T>
  void Add(QString const& name);

  static XmlTypes const& Get();
  void Write(Base const& object, XmlElement& to) const;
  std::unique_ptr<Base> Read(XmlElement const& from) const;

 private:
  struct Type {
    QString Name;
    std::type_index Class;
    std::function<void(Base const&, XmlElement&)> Write;
    std::function<std::unique_ptr<Base>(XmlElement const&)> Read;
  };
  std::vector<Type> m_Types;
};

template <class T>
class XmlTable {
 public:
  template <class Getter, class... Setter>
  XmlForm& Attribute(QString const& name, Getter get, Setter... set) {
    static_assert(XmlSimpleValue<ValueOf<Getter>>, "only simple values are attributes");
    return Add({.Name = name, .Form = XmlForm::Kind::Attribute}, get, set...);
  }
  template <class Getter, class... Setter>
  XmlForm& Element(QString const& name, Getter get, Setter... set) {
    return Add({.Name = name}, get, set...);
  }
  template <class Getter, class... Setter>
  XmlForm& List(QString const& name, Getter get, QString const& item, Setter... set) {
    return Add({.Name = name, .Item = item}, get, set...);
  }
  // A list without a container: its items are direct children of the owner's element.
  template <class Getter, class... Setter>
  XmlForm& Items(QString const& item, Getter get, Setter... set) {
    return Add({.Name = item, .Form = XmlForm::Kind::Items}, get, set...).Optional();
  }
  // Simple values in one text. Reading splits at each character of the separator and at blanks.
  template <class Getter, class... Setter>
  XmlForm& Joined(QString const& name, Getter get, QString const& separator, Setter... set) {
    return Add({.Name = name, .Separator = separator}, get, set...);
  }
  // Each pair is an element with two attributes. A map given to Element() has the default form instead.
  template <class Getter, class... Setter>
  XmlForm& Map(QString const& name, Getter get, QString const& pair, QString const& key, QString const& value,
               Setter... set) {
    return Add({.Name = name, .Item = pair, .Key = key, .Value = value}, get, set...);
  }
  // An element with a form of its own: write(value, element) and read(element) -> value.
  template <class V, class Writer, class Reader>
  XmlForm& Custom(QString const& name, V T::*member, Writer write, Reader read);

  static XmlTable const& Get();
  void Write(T const& object, XmlElement& to) const;
  T Read(XmlElement const& from) const;

 private:
  template <class Getter>
  using ValueOf = std::remove_cvref_t<std::invoke_result_t<Getter, T const&>>;

  struct Member {
    XmlForm Form;
    std::function<void(T const&, XmlForm const&, XmlElement&)> Write;
    std::function<bool(XmlElement const&, XmlForm const&, T&)> Read;  // false: the member is missing
  };

  template <class Getter>
  XmlForm& Add(XmlForm form, Getter get);
  template <class Getter, class Setter>
  XmlForm& Add(XmlForm form, Getter get, Setter set);

  std::vector<Member> m_Members;
};

// A whole document. Lists, maps and simple values have default names. The tree is a snapshot: a worker can turn it into
// bytes while the value changes.
template <class V>
XmlElement ToXmlElement(V const& value);
template <class V>
QByteArray ToXml(V const& value) {
  return ToXmlElement(value).ToBytes();
}
template <class V>
V FromXml(XmlElement const& root);
template <class V>
V FromXml(QByteArray const& bytes) {
  return FromXml<V>(XmlElement::Parse(bytes));
}

}  // namespace Kavrel::Orvo

#include "platform/xml/XmlValue.h"
