/*
 * Builds overlays, which are dictionaries that state how one tree differs from another, and lays
 * them onto trees. DictionaryNode and ListNode compare both sides in their constructors, make
 * child nodes for pairs of containers, and keep in overlayCost_ an estimate of the overlay against
 * the whole new value. AsOverlay then writes the outcome with marked keys: "-" removes or
 * shortens, "+" appends to a list, a leading "=" replaces, and a leading backslash keeps a key
 * plain. RecurseOverlay and the LayOver functions read the same marks, so writing and reading must
 * change together.
 */
#include "sdk/common/more/DataOverlay.h"

#include <algorithm>
#include <charconv>

#include "base/Errors.h"
#include "base/Utf8.h"
#include "sdk/common/more/Data.h"

namespace Kelvora::Data {
namespace {

// In units of 16 bits, as the other side counts.
int LengthOf(std::string_view text) {
  int length = 0;
  // Next moves i on by itself. A code point above 0xFFFF takes a surrogate pair and counts as two.
  for (std::size_t i = 0; i < text.size();) length += Quorvel::Utf8::Next(text, i) > 0xFFFF ? 2 : 1;
  return length;
}

int CostOfEntry(std::string_view key, const Value& value) { return LengthOf(key) + 4 + Cost(value); }

// The whole key must be digits: "1x", "-1" and an empty key are refused. An index equal to the
// size is refused too, as lists grow only through "+".
std::size_t IndexOf(const List& list, std::string_view key) {
  std::size_t index = 0;
  const auto [end, error] = std::from_chars(key.data(), key.data() + key.size(), index);
  if (error != std::errc() || end != key.data() + key.size()) {
    throw Quorvel::ArgumentError(fmt::format("\"{}\" is no place in a list", key), "overlay");
  }
  if (index >= list.size()) throw Quorvel::ArgumentOutOfRangeError("overlay", index, "the list is shorter");
  return index;
}

// Declared ahead because LayOver and RecurseOverlay call each other.
void RecurseOverlay(const Value& target, const Dictionary& overlay);

void LayOver(Dictionary& target, const std::string& key, const Value& value) {
  if (key == "-") {
    const ListRef keys = value.AsList();
    if (!keys) throw std::bad_cast();
    for (const Value& removed : *keys) {
      if (!IsString(removed)) throw std::bad_cast();
      target.Remove(OverlayUtils::UnescapeKey(*removed.As<std::string>()));
    }
  } else if (key.starts_with('=')) {
    // Behind "=" the key is taken literally, without unescaping, and the value replaces what is
    // there even when both are dictionaries.
    target[key.substr(1)] = value;
  } else {
    const std::string name = OverlayUtils::UnescapeKey(key);
    if (value.AsDictionary() && target.Contains(name)) {
      // The temporary Value refers to the same container as the entry, so changes made through it
      // show up in the target.
      RecurseOverlay(Value(target[name]), *value.AsDictionary());
    } else {
      target[name] = value;
    }
  }
}

void LayOver(List& target, const std::string& key, const Value& value) {
  if (key == "-") {
    const auto length = IsNumber(value) ? Convert(value, std::int32_t()) : std::nullopt;
    if (!length) throw std::bad_cast();
    const std::int32_t count = *length->As<std::int32_t>();
    // The sign is checked first, as a negative count would turn into a huge size in the cast.
    if (count < 0 || static_cast<std::size_t>(count) > target.size()) {
      throw Quorvel::ArgumentOutOfRangeError("overlay", count, "the list is shorter");
    }
    target.resize(static_cast<std::size_t>(count));
  } else if (key == "+") {
    const ListRef items = value.AsList();
    if (!items) throw std::bad_cast();
    const List copy = *items;  // it can be the target
    target.insert(target.end(), copy.begin(), copy.end());
  } else if (key.starts_with('=')) {
    target[IndexOf(target, std::string_view(key).substr(1))] = value;
  } else {
    Value& item = target[IndexOf(target, key)];
    if (value.AsDictionary()) {
      RecurseOverlay(Value(item), *value.AsDictionary());
    } else {
      item = value;
    }
  }
}

void RecurseOverlay(const Value& target, const Dictionary& overlay) {
  const DictionaryRef dictionary = target.AsDictionary();
  const ListRef list = target.AsList();
  // Entries that reach the target from an overlay are shared with it, so without this copy the
  // loop could change what it walks over.
  const Dictionary entries = overlay;  // an overlay laid on before can be the target itself
  for (const auto& [key, value] : entries) {
    if (dictionary) LayOver(*dictionary, key, value);
    if (list) LayOver(*list, key, value);
  }
}

}  // namespace

// Follows the length of compact JSON. For {a: [1, true]} the list costs 1 + (1 + 1) + (1 + 4) = 8,
// its entry 1 + 4 + 8 = 13, and the whole 14.
int Cost(const Value& value) {
  switch (KindOf(value)) {
    case Kind::NullKind:
      return 4;
    case Kind::NumberKind:
      return LengthOf(TextOf(value));
    case Kind::BooleanKind:
      return *value.As<bool>() ? 4 : 5;
    case Kind::StringKind:
      return LengthOf(*value.As<std::string>()) + 2;
    case Kind::DictionaryKind: {
      int cost = 1;
      for (const auto& [key, item] : *value.AsDictionary()) cost += CostOfEntry(key, item);
      return cost;
    }
    case Kind::ListKind: {
      int cost = 1;
      for (const Value& item : *value.AsList()) cost += 1 + Cost(item);
      return cost;
    }
    case Kind::InvalidKind:
      break;
  }
  return 0;
}

// Two dictionaries or two lists get a child node, whose own findings decide whether anything
// changed. All other pairs are compared directly and travel whole. Nothing is returned for equal
// values.
std::optional<Node::Change> Node::Compare(const Value& from, const Value& to) {
  std::shared_ptr<Node> child;
  if (from.AsDictionary() && to.AsDictionary()) {
    child = std::make_shared<DictionaryNode>(from.AsDictionary(), to.AsDictionary());
  } else if (from.AsList() && to.AsList()) {
    child = std::make_shared<ListNode>(from.AsList(), to.AsList());
  }
  if (child ? !child->HasChanges() : from == to) return {};
  return Change{to, std::move(child)};
}

void Node::Write(Dictionary& overlay, const std::string& key, const Change& change) {
  if (change.Child && change.Child->ShouldOverlay()) {
    overlay[OverlayUtils::EscapeKey(key)] = change.Child->AsOverlay();
  } else {
    // A dictionary sent whole needs the "=", or LayOver would merge it into the old one. Other
    // values replace the old one anyway and only need their key escaped.
    overlay[change.To.AsDictionary() ? "=" + key : OverlayUtils::EscapeKey(key)] = change.To;
  }
}

// The estimate rises with what an overlay must state and falls with what it can leave out.
// Deleting "ab" adds 1 + 2, plus 6 once for all deletions; an unchanged "id" with true takes off 2
// + 4 + 4 = 10.
DictionaryNode::DictionaryNode(const DictionaryRef& from, const DictionaryRef& to) : to_(to) {
  if (!from) throw DataError("from");
  if (!to) throw DataError("to");
  for (const auto& [key, value] : *from) {
    const Value* now = to->Find(key);
    if (!now) {
      deletions_.push_back(key);
      overlayCost_ += 1 + LengthOf(key);
    } else if (auto change = Compare(value, *now)) {
      if (KindOf(value) != KindOf(*now)) overlayCost_ += GetReplacementOverlayOverhead(KindOf(*now));
      overlayCost_ += SavingOf(*change);
      changed_.emplace_back(key, *std::move(change));
    } else {
      overlayCost_ -= CostOfEntry(key, *now);
    }
  }
  if (!deletions_.empty()) overlayCost_ += 6;
  // Additions leave the estimate alone, as they are written in an overlay and in the whole value
  // alike.
  for (const auto& [key, value] : *to) {
    if (!from->Contains(key)) additions_.push_back(key);
  }
}

DictionaryRef DictionaryNode::AsOverlay() const {
  const auto overlay = std::make_shared<Dictionary>();
  // Without a child an added value is written whole, and an added dictionary gets the "=" mark.
  for (const std::string& key : additions_) Write(*overlay, key, {*to_->Find(key), nullptr});
  for (const auto& [key, change] : changed_) Write(*overlay, key, change);
  if (!deletions_.empty()) {
    const auto keys = std::make_shared<List>();
    // Escaped because LayOver unescapes each removed key: "=x" travels as "\=x".
    for (const std::string& key : deletions_) keys->push_back(OverlayUtils::EscapeKey(key));
    (*overlay)["-"] = keys;
  }
  return overlay;
}

// Compares by position, so an item put in at the front shifts the rest and can make each later
// place a change. [1, 2, 3] to [1, 5] has two common places and gives {"1": 5, "-": 2}. Both lists
// must be there; Compare makes sure of that for child nodes.
ListNode::ListNode(const ListRef& from, const ListRef& to) : to_(to) {
  const std::size_t common = std::min(from->size(), to->size());
  for (std::size_t i = 0; i < common; ++i) {
    if (auto change = Compare((*from)[i], (*to)[i])) {
      overlayCost_ += 3 + SavingOf(*change);
      changed_.emplace_back(std::to_string(i), *std::move(change));
    } else {
      overlayCost_ -= 1 + Cost((*to)[i]);
    }
  }
  if (to->size() > common) {
    appended_ = std::make_shared<List>(to->begin() + static_cast<std::ptrdiff_t>(common), to->end());
  }
  // One list can't be both longer and shorter than the other, so "+" and "-" never stand in the
  // same list overlay and their order doesn't matter.
  if (from->size() > common) truncatedFrom_ = static_cast<std::int32_t>(common);
  if (appended_ || truncatedFrom_) overlayCost_ += 6;
}

DictionaryRef ListNode::AsOverlay() const {
  const auto overlay = std::make_shared<Dictionary>();
  for (const auto& [index, change] : changed_) Write(*overlay, index, change);
  if (appended_) (*overlay)["+"] = appended_;
  if (truncatedFrom_) (*overlay)["-"] = *truncatedFrom_;
  return overlay;
}

DictionaryRef OverlayUtils::ConstructOverlay(const DictionaryRef& from, const DictionaryRef& to) {
  return DictionaryNode(from, to).AsOverlay();
}

// Without `clone` the tree itself is changed, and keeps what was laid on before an entry threw.
Value OverlayUtils::Apply(const Value& tree, const DictionaryRef& overlay, bool clone) {
  if (!overlay) throw Quorvel::ArgumentNullError("overlay");
  const Value target = clone ? Clone(tree) : tree;
  RecurseOverlay(target, *overlay);
  return target;
}

std::string OverlayUtils::EscapeKey(const std::string& key) {
  // Only the first character counts: "-1" becomes "\-1", while "a-1" stays. "+" needs no escape,
  // as it has no special meaning in a dictionary.
  const bool isMarked = !key.empty() && std::string_view("\\=-").contains(key.front());
  return isMarked ? "\\" + key : key;
}

std::string OverlayUtils::UnescapeKey(const std::string& key) {
  // Takes off one backslash at most, so a key that began with a backslash gets its own back.
  return key.starts_with('\\') ? key.substr(1) : key;
}

}  // namespace Kelvora::Data
