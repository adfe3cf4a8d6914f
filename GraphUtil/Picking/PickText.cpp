/*
 * Turns picks into text in two forms, one for logs and a stable one, and reads the stable one
 * back. For the stable form a converter exchanges the element ids of this document for the
 * application's names. Writing walks the steps in order and remembers when it has passed a link,
 * because ids behind it are written as numbers. Reading decides whether a token is an element, a
 * tag or a kind by what the pick built so far ends with, so the order of the tokens carries
 * meaning.
 */
#include "GraphUtil/Picking/Pick.h"
#include "GraphUtil/Picking/StableElementIdConverterInterface.h"
#include "platform/foundation/Exceptions.h"

// Picks as text. The stable form is stored and exchanged by applications:
//   <element>:7:9:LINEAR/2      part 2 of the curve 9 in the group 7 of an element
// Steps and tags stand between colons, and each step ends with what it ends at. Elements of this document are named by
// the application. Behind a link they belong to another document, whose ids stand as plain numbers.

namespace {

struct KindNames {
  char const* stable;  // null: no pick has this kind
  char const* brief;
};
// The position of a row is the value of its ElemPickType, so a new kind needs its row at exactly
// that position. The empty name in row 0 isn't null: such a step is valid and is written without a
// kind.
constexpr KindNames kinds[] = {  // by ElemPickType
    {"", ""},
    {"LINEAR", "-LINE"},
    {"SURFACE", "-FACE"},
    {"KVOLINK", "-LINK"},
    {"INSTANCE", "-INST"},
    {"CUT_EDGE", "-CUTEDGE"},
    {nullptr, ""},
    {"SUBELEMENT", "-SUBELEM"}};

KindNames namesOf(ElemPickType type) {  // which may come from a damaged file
  // The cast covers negative values as well: -1 becomes the largest unsigned number and fails the
  // comparison.
  return unsigned(type) < std::size(kinds) ? kinds[type] : KindNames{nullptr, ""};
}
ElemPickType findKind(AString const& name) {  // None: there is no such kind
  for (int i = 1; i < int(std::size(kinds)); ++i)
    if (kinds[i].stable && name == kinds[i].stable) return ElemPickType(i);
  return ElemPick_None;
}

AString toText(int number) { return AString::format("%d", number); }
AString toText(ElementId id) { return toText(id.asInteger()); }

}

// --- For logs

AString ElemPick::toString() const {
  // Element 120 with the tags 7 and 9, picked as a line with part 2, gives 120-7-9-LINE-2.
  AString text = m_elemId.isValid()      ? toText(m_elemId)
                 : !m_foreignRef.empty() ? "F" + toText(m_foreignRef.id())
                                         : "EMPTY";
  for (int const tag : m_tags) text += "-" + toText(tag);
  text += namesOf(m_type).brief;
  if (m_type == ElemPick_CutEdge) text += "#" + toText(getCutEdgeIndex());
  for (int i = 0; getSubTag(i) != -1; ++i) text += "-" + toText(getSubTag(i));
  if (getReferencedElemId().isValid()) text += "-" + toText(getReferencedElemId());
  return text;
}

AString Pick::toString() const {
  if (empty()) return "EMPTY";
  AString text;
  for (ElemPick const& step : *this) text += (&step == begin() ? "" : "=") + step.toString();
  return text;
}

// --- The stable form

AString Pick::convertToStableRepresentation(StableElementIdConverterInterface const& converter) const {
  FunctionId const function = FUNCTION_ID;
  bool isInLink = false;
  auto const nameOf = [&](ElementId element) {
    // isInLink is captured by reference, so the same call asks the converter up to the first link
    // and writes numbers behind it.
    AString const name = isInLink ? toText(element) : converter.getStableId(element);
    if (name.empty())
      throw InvalidObjectException(function, "Reference contained element ids not found in this document.");
    return name;
  };
  AString text;
  for (ElemPick const& step : *this) {
    ElemPickType const type = step.getElemPickType();
    if (!namesOf(type).stable) throw InternalException(function, "Invalid pick type.");
    if (!text.empty()) text += ":";
    text += nameOf(step.getLocalOrForeignElemId());
    for (int i = 0; i < step.tagDepth(); ++i) text += ":" + toText(step.getTag(i));
    if (type == ElemPick_None) continue;

    text += AString(":") + namesOf(type).stable;
    bool const hasParts = type == ElemPick_Linear || type == ElemPick_Surface || type == ElemPick_CutEdge;
    if (hasParts && step.getSubTag(0) != -1) text += "/" + toText(step.getSubTag(0));
    // The index comes last and is written even without a part: CUT_EDGE/3 is index 3 alone,
    // CUT_EDGE/2/3 is index 3 with part 2. The parser tells them apart by the number of pieces.
    if (type == ElemPick_CutEdge) text += "/" + toText(step.getCutEdgeIndex());
    if (type != ElemPick_KvoLink) continue;
    if (step.getReferencedElemId() >= ElementId(0)) text += "/" + nameOf(step.getReferencedElemId());
    // Set only after the symbol is named: that of the first link still belongs to this document
    // and needs the converter.
    isInLink = true;
  }
  return text;
}

Owner<Pick> Pick::parseFromStableRepresentation(StableElementIdConverterInterface const& converter,
                                                AString const& rep) {
  FunctionId const function = FUNCTION_ID;
  auto const refuse = [&](char const* why) { throw ArgumentException(function, "rep", why); };
  Owner<Pick> pick(new Pick);

  auto const setKind = [&](AString const& token) {
    Arr<AString> parts;
    splitString(token, u'/', &parts);
    if (parts.size() > 3) refuse("Representation could not be successfully parsed (multiple subtags).");
    auto const number = [&](int i) {
      // A missing piece gives -1, which stands for no part. Only a piece that is there and isn't a
      // number is refused.
      int value = -1;
      if (i < parts.size() && !parts[i].toInt(&value))
        refuse("Representation could not be successfully parsed (non-numeric subtag).");
      return value;
    };
    // A kind ends a step, so a text that begins with one is refused by the default case.
    ElemPickType const kind = pick->empty() ? ElemPick_None : findKind(parts[0]);
    switch (kind) {
    case ElemPick_Linear: return pick->setLinear(number(1), nullptr);
    case ElemPick_Surface: return pick->setSurface(number(1), nullptr);
    case ElemPick_Instance: return pick->setInstance();
    case ElemPick_Subelement: return pick->setSubelement();
    case ElemPick_CutEdge:
      return parts.size() == 3 ? pick->setCutEdge(number(1), nullptr, number(2))
                               : pick->setCutEdge(-1, nullptr, number(1));
    case ElemPick_KvoLink: {
      ElementId const symbol = parts.size() == 2 ? converter.getElementId(parts[1]) : ElementId();
      if (parts.size() == 2 && !symbol.isValid())
        refuse("Representation could not be successfully parsed or referenced element was not found in this document.");
      return pick->setKvoLink(symbol);
    }
    default: refuse("Representation could not be successfully parsed.");
    }
  };

  Arr<AString> tokens;
  splitString(rep, u':', &tokens);
  bool isInLink = false;
  for (AString const& token : tokens) {
    if (token.empty()) refuse("Representation could not be successfully parsed (empty token).");
    ElemPickType const last = pick->getElemPickType(0, true);
    // Stays set for the rest of the text, since later steps take the link's place as the last one.
    isInLink |= last == ElemPick_KvoLink;
    int tag = 0;
    bool const isNumber = token.toInt(&tag);
    // A stable id may look like a number: where an element of this document must come, it is one
    bool const isTag = isNumber && (isInLink || !(pick->empty() || last == ElemPick_Instance));
    // In <element>:7:INSTANCE:12 the 7 is a tag, because its step has no kind yet. The 12 is
    // offered to the converter first and goes to pushTag only if it isn't known there. Words are
    // offered too, so a kind is recognised only when no element has that name. Behind a link
    // numbers go straight to pushTag, that of the foreign element included.
    ElementId const element = isTag ? ElementId() : converter.getElementId(token);
    if (element.isValid()) pick->pushElementId(element);
    else if (isNumber) pick->pushTag(tag);
    else setKind(token);
  }
  return pick;
}
