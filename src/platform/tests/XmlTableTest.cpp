/*
 * Checks the XML tables end to end by describing a small family of structs, writing them to bytes
 * and reading them back. The Document type and its DescribeXml table use the various member forms
 * together, and the tests built on it compare both the written text and the values that return.
 * Other tests feed hand-written XML and compare exact error texts, so a reworded message fails
 * here. The rest call XmlElement and XmlText directly, for size and depth limits, encodings,
 * illegal characters and number texts.
 */
#include "platform/xml/XmlTable.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <map>

#include "testing/Fuzz.h"

namespace Kavrel::Orvo {
namespace {

// The gap between the values matters: a file may hold the name or the number, so Paint='3' has to
// load as Green, while 'Blue' is neither and is refused.
enum class Colour { Red, Green = 3 };

// The virtual destructor makes the class polymorphic, which the dynamic_cast in the tests needs.
// It is not abstract, so a <Part/> without a type can be read as a plain Part.
struct Part {
  virtual ~Part() = default;
};
// Even a class without members needs a table, because the base itself can be stored in a list of
// parts.
void DescribeXml(XmlTable<Part>&) {}

struct Limits {
  std::vector<double> Values;
};
void DescribeXml(XmlTable<Limits>& xml) { xml.Joined("Values", &Limits::Values, ", "); }

struct ShaftPart : Part {
  double Length = qQNaN();
  float Angle = 0;
  std::optional<Limits> Tolerance;
  // The class contains itself through a pointer, so its table is used recursively. A null ends the
  // chain and is written as an empty element.
  std::shared_ptr<ShaftPart> Next;
};
void DescribeXml(XmlTable<ShaftPart>& xml) {
  xml.Attribute("Length", &ShaftPart::Length);
  xml.Attribute("Angle", &ShaftPart::Angle).Format("F3");
  // Limits has no subclasses, yet its element carries a realtype, as files with a declared
  // interface do.
  xml.Element("Tolerance", &ShaftPart::Tolerance).RealType("Old.Home.Limits");
  xml.Element("Next", &ShaftPart::Next);
}
void DescribeXml(XmlTypes<Part>& types) { types.Add<ShaftPart>("Old.Home.ShaftPart"); }

struct Document {
  QString Name;
  std::optional<QDateTime> Locked;
  QDateTime Taken;
  Colour Paint = Colour::Red;
  QUuid Id;
  std::vector<std::shared_ptr<Part>> Parts;
  std::map<int, double> Distances;
  std::map<QString, bool> Switches;
  QStringList Photos;
  bool HidePhotos = false;
  std::vector<Limits> Rows;
  int Speed = 7;
  // Distinguishes an absent list from an empty one in memory only: both come back from XML as an
  // empty list.
  std::optional<std::vector<int>> Feet;

  // Twice and SetTwice stand for a value that is computed, not stored: Speed 21 is written as 42,
  // and reading 42 sets Speed to 21 again.
  int Twice() const { return 2 * Speed; }
  void SetTwice(int value) { Speed = value / 2; }
};
void DescribeXml(XmlTable<Document>& xml) {
  xml.Attribute("Name", &Document::Name);
  xml.Attribute("Locked", &Document::Locked).Optional();
  xml.Attribute("Taken", &Document::Taken).Format("o").Optional();
  xml.Attribute("Paint", &Document::Paint).Optional();
  xml.Attribute("Id", &Document::Id).Optional();
  // This attribute sits on the element of the Photos list, whose own row follows later, so both
  // rows have to share one element.
  xml.Attribute("HidePhotos", &Document::HidePhotos).Of("Photos").Optional();
  xml.List("Parts", &Document::Parts, "Part");
  xml.Map("Distances", &Document::Distances, "Distance", "Index", "Value").Optional();
  xml.Element("Switches", &Document::Switches).Optional();
  xml.List("Photos", &Document::Photos, "Photo").Optional();
  xml.Items("Row", &Document::Rows);
  xml.Element("Twice", &Document::Twice, &Document::SetTwice).Optional();
  xml.List("Feet", &Document::Feet, "Foot").Optional();
}

TEST(XmlTable, EveryFormIsReadBack) {
  Document document;
  document.Name = "Pump \"7\" <north>\n";
  document.Locked = QDateTime(QDate(2024, 3, 5), QTime(14, 7, 9));
  document.Taken = QDateTime(QDate(2024, 3, 5), QTime(14, 7, 9, 123));
  document.Paint = Colour::Green;
  document.Id = QUuid::createUuid();
  auto part = std::make_shared<ShaftPart>();
  part->Length = 1.0 / 3;
  // The F3 format rounds this to 1.235, so the value read back differs from the original. The
  // second writing gives 1.235 again, which keeps the byte comparison below valid.
  part->Angle = 1.2345F;
  part->Tolerance = Limits{{0.1, -2, 1e20}};
  // This part is default but not null. Its attributes, such as a Length of NaN, are what tell it
  // apart from an absent one after reading.
  part->Next = std::make_shared<ShaftPart>();
  document.Parts = {part, std::make_shared<Part>()};
  document.Distances = {{0, 12.5}, {3, qQNaN()}};
  document.Switches = {{"ReportLayout", true}};
  document.Photos = {"/Media/a.jpg", "/Media/b.jpg"};
  document.HidePhotos = true;
  document.Rows = {Limits{{1}}, Limits{}};
  document.Speed = 21;

  QByteArray const bytes = ToXml(document);
  // Each text pins one detail of the stored form. Locked has no format and gets the month-first
  // form, while Taken uses "o" with seven decimals, so 123 ms become 1230000.
  for (char const* text :
       {"<Document ", "Locked=\"03/05/2024 14:07:09\"", "Taken=\"2024-03-05T14:07:09.1230000", "Paint=\"Green\"",
        "realtype=\"Old.Home.ShaftPart\"", "Length=\"0.3333333333333333\"", "Angle=\"1.235\"",
        "<Values>0.1, -2, 1E+20</Values>", "realtype=\"Old.Home.Limits\"", "<Distance Index=\"3\" Value=\"NaN\"/>",
        "<KeyValuePairOfStringBoolean>", "<Photos HidePhotos=\"true\">", "<Twice>42</Twice>"}) {
    EXPECT_TRUE(bytes.contains(text)) << text << "\n" << bytes.constData();
  }

  Document const again = FromXml<Document>(bytes);
  // Comparing bytes covers all written members at once, including the NaN in Distances, which
  // would not equal itself in a comparison of values.
  EXPECT_EQ(ToXml(again), bytes);
  EXPECT_EQ(again.Name, document.Name);
  EXPECT_EQ(again.Taken, document.Taken);
  EXPECT_EQ(again.Photos, document.Photos);
  ASSERT_EQ(again.Parts.size(), 2U);
  auto const* const shaft = dynamic_cast<ShaftPart const*>(again.Parts[0].get());
  ASSERT_TRUE(shaft);
  EXPECT_EQ(shaft->Length, part->Length);
  ASSERT_TRUE(shaft->Next);
  EXPECT_FALSE(shaft->Next->Next);
  EXPECT_TRUE(std::isnan(shaft->Next->Length));
  EXPECT_EQ(again.Feet, std::vector<int>());  // an absent list reads back empty
}

TEST(XmlTable, OldAndForeignDocuments) {
  // The loading rows show what is tolerated: any root name, unknown attributes and elements, white
  // space in an empty list, an empty Locked and any namespace for realtype. In the failing rows
  // the path stands before the reason, as XmlError::Within builds it.
  struct Case {
    char const* Xml;
    char const* Error;  // null: it loads
  } const cases[] = {
      {"<Document Name=''><Parts/></Document>", ""},
      {"<Any Extra='1' Name='x' Paint='3' Taken='05/01/2020 00:00:00'><More/><Parts>\n </Parts></Any>", ""},
      {"<Document Name='' Locked=''><Parts><Part/></Parts></Document>", ""},
      {"<D xmlns:y='u' Name=''><Parts><Part y:realtype='Old.Home.ShaftPart' Length='1E-05' "
       "Angle='0'><Next/><Tolerance/>"
       "</Part></Parts></D>",
       ""},
      {"<Document Name=''/>", "Parts/missing"},
      {"<Document><Parts/></Document>", "Name/missing"},
      {"<Document Name='' Paint='Blue'><Parts/></Document>", "Paint/not a number"},
      {"<Document Name='' Locked='yesterday'><Parts/></Document>", "Locked/not a time"},
      {"<D xmlns:y='u' Name=''><Parts><Part y:realtype='Old.Home.Cannon'/></Parts></D>",
       "Parts/unknown type Old.Home.Cannon"},
      {"<Document Name=''><Parts/><Distances><Distance Index='0'/></Distances></Document>",
       "Distances/Distance lacks its key or value"},
      {"<!DOCTYPE a [<!ENTITY x 'yy'>]><Document Name='&x;'><Parts/></Document>", "document types are refused"},
      {"<Document Name=''><Parts/>", "line 1: Premature end of document."},
      {"", "line 1: Premature end of document."},
  };
  for (auto const& [xml, expected] : cases) {
    // Stays empty when the document loads, which is what the rows with an empty expectation
    // compare with.
    std::string error;
    try {
      FromXml<Document>(QByteArray(xml));
    } catch (XmlError const& e) {
      error = e.what();
    }
    EXPECT_EQ(error, expected) << xml;
  }
}

TEST(XmlTable, SimpleValuesListsAndMapsAreDocumentsToo) {
  EXPECT_EQ(FromXml<bool>(ToXml(true)), true);
  EXPECT_EQ(FromXml<std::vector<int>>(ToXml(std::vector{4, -5})), (std::vector{4, -5}));
  // The empty optional and the one that holds Red must stay distinct, although Red is the enum's
  // zero value.
  std::map<Colour, std::optional<Colour>> const map{{Colour::Red, {}}, {Colour::Green, Colour::Red}};
  // The extra parentheses keep the commas of the template arguments from splitting the macro's
  // arguments.
  EXPECT_EQ((FromXml<std::map<Colour, std::optional<Colour>>>(ToXml(map))), map);
}

// Its items are named after the class.
TEST(XmlTable, AStoredListOutlivesTheNameOfItsClass) {
  QByteArray const stored = ToXml(std::vector{Limits{{1, 2}}, Limits{{3}}});
  // Replaces the class name throughout a copy of the bytes, so the items arrive under a name that
  // no table knows and must load all the same.
  auto const list = FromXml<std::vector<Limits>>(QByteArray(stored).replace("Limits", "OldName"));
  ASSERT_EQ(list.size(), 2U);
  EXPECT_EQ(list[1].Values, std::vector{3.0});
}

TEST(XmlElement, HostileTextIsRefusedQuickly) {
  QByteArray manyAttributes = "<a";
  for (int i = 0; i < 300'000; ++i) manyAttributes += " a" + QByteArray::number(i) + "=''";
  // One text for each limit: nesting beyond 100, more than 1,000,000 nodes, more than 256
  // attributes, more than 64 MiB, and a zero byte. The last needs its explicit length, since a C
  // string would end at that byte.
  for (QByteArray const& text :
       {QByteArray("<a>").repeated(1'000'000), "<a>" + QByteArray("<a/>").repeated(1'100'000) + "</a>",
        manyAttributes + "/>", QByteArray(65 << 20, 'x'), QByteArray("\0<a/>", 5)}) {
    EXPECT_THROW(XmlElement::Parse(text), XmlError);
  }
}

// In UTF-7 the check for hostile text would see no tags.
TEST(XmlElement, TheDeclaredEncodingChangesNothing) {
  QByteArray manyAttributes = "<?xml version='1.0' encoding='UTF-7'?>+ADw-a";
  for (int i = 0; i < 10'000; ++i) manyAttributes += " a" + QByteArray::number(i) + "+AD0AIgAi-";
  // Taken as UTF-8, the declaration is followed by bare text with no element, which is an error in
  // itself.
  EXPECT_THROW(XmlElement::Parse(manyAttributes + "+AC8APg-"), XmlError);
  for (QByteArray const encoding : {"utf-16", "iso-8859-1", "none"}) {
    // The text is UTF-8 with a byte order mark, whatever the declaration says. Had the reader
    // followed it, the two non-ASCII letters would come out wrong or the text would be refused.
    QByteArray const text = "\xEF\xBB\xBF<?xml version='1.0' encoding='" + encoding + "'?><Name>Größe</Name>";
    EXPECT_EQ(XmlElement::Parse(text).Text, QString("Größe")) << encoding.constData();
  }
}

// Refusal by XmlError is a valid outcome for arbitrary bytes. Another exception would escape and
// fail the run.
FUZZ(Xml) {
  try {
    XmlElement::Parse(bytes.toByteArray());
  } catch (XmlError const&) {
  }
}

TEST(XmlElement, CharactersThatXmlCannotHoldAreLeftOut) {
  XmlElement element;
  element.Name = "Notes";
  // Two control characters, a lone surrogate and U+FFFF must vanish, while the proper surrogate
  // pair of U+1F600 stays whole.
  element.Text = QString("a\x02 b\v \U0001F600") + QChar(0xD800) + QChar(0xFFFF) + " c";
  EXPECT_EQ(XmlElement::Parse(element.ToBytes()).Text, QString("a b \U0001F600 c"));
}

TEST(XmlText, NumbersReadBackToTheSameValue) {
  // These lie around the switch between plain and exponent form and at the ends of the range of
  // double. NaN cannot be listed, as it never equals itself.
  for (double value : {0.1, -0.0, 100000.0, 1e15, 123456789012345.6, 1e-5, 5e-324, 1.7976931348623157e308,
                       std::numeric_limits<double>::infinity()}) {
    EXPECT_EQ(XmlText::Read<double>(XmlText::Write(value)), value);
  }
  // Must be written as a float: widened to double first, the shortest text would be
  // 0.10000000149011612.
  EXPECT_EQ(XmlText::Write(0.1F), "0.1");
  EXPECT_EQ(XmlText::Write(1e-7), "1E-07");
  EXPECT_EQ(XmlText::Write(100000.0), "100000");
  EXPECT_EQ(XmlText::Read<QDateTime>(XmlText::Write(QDateTime())), QDateTime());
  // Too large for a 32-bit int, whose maximum is 2147483647, so it must fail instead of wrapping
  // round.
  EXPECT_THROW(XmlText::Read<int>("3000000000"), XmlError);
  EXPECT_THROW(XmlText::Read<double>("1,5"), XmlError);
}

}  // namespace
}  // namespace Kavrel::Orvo
