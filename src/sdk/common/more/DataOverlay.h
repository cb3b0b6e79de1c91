#pragma once

#include "sdk/common/more/DataValue.h"

// A dictionary that is laid over a tree of the same shape and turns it into another one.
//
// Over a dictionary: "-" lists the keys to remove, "=key" replaces whole, any other key replaces too, but
// lays a dictionary over what is there. A backslash stands before keys that begin with "\", "=" or "-".
//
// Over a list: "-" cuts it to so many items, "+" appends, "=2" replaces an item, "2" works like another key.
namespace Kelvora::Data::OverlayUtils {

// A changed container is sent as an overlay of its own where that saves text, else whole.
DictionaryRef ConstructOverlay(const DictionaryRef& from, const DictionaryRef& to);
// Without clone the given tree changes, and keeps what came before a failure.
Value Apply(const Value& tree, const DictionaryRef& overlay, bool clone);

std::string EscapeKey(const std::string& key);
std::string UnescapeKey(const std::string& key);
inline bool IsObject(const Value& value) { return value.AsDictionary() != nullptr; }

}  // namespace Kelvora::Data::OverlayUtils

namespace Kelvora::Data {

// About how many characters the value takes as JSON. The shape of an overlay depends on these figures.
int Cost(const Value& value);
// The "=" before the key of a dictionary that is sent whole.
inline int GetReplacementOverlayOverhead(Kind kind) { return kind == Kind::DictionaryKind; }

// The difference between two containers.
class Node {
 public:
  virtual ~Node() = default;
  virtual bool HasChanges() const = 0;
  virtual DictionaryRef AsOverlay() const = 0;
  virtual Value AsValue() const = 0;  // the new container
  bool ShouldOverlay() const { return overlayCost_ < 0; }
  int GetOverlayCost() const { return overlayCost_; }

 protected:
  struct Change {
    Value To;
    std::shared_ptr<Node> Child;  // for two containers of one kind
  };
  // Nothing when both are the same.
  static std::optional<Change> Compare(const Value& from, const Value& to);
  static void Write(Dictionary& overlay, const std::string& key, const Change& change);
  static int SavingOf(const Change& change) {
    return change.Child ? std::min(change.Child->overlayCost_, 0) : 0;
  }

  int overlayCost_ = 0;
};

class DictionaryNode : public Node {
 public:
  DictionaryNode(const DictionaryRef& from, const DictionaryRef& to);
  bool HasChanges() const override { return !changed_.empty() || !additions_.empty() || !deletions_.empty(); }
  DictionaryRef AsOverlay() const override;
  Value AsValue() const override { return to_; }

 private:
  DictionaryRef to_;
  std::vector<std::string> deletions_, additions_;
  std::vector<std::pair<std::string, Change>> changed_;
};

class ListNode : public Node {
 public:
  ListNode(const ListRef& from, const ListRef& to);
  bool HasChanges() const override { return truncatedFrom_ || !changed_.empty() || appended_; }
  DictionaryRef AsOverlay() const override;
  Value AsValue() const override { return to_; }

 private:
  ListRef to_, appended_;
  std::optional<std::int32_t> truncatedFrom_;
  std::vector<std::pair<std::string, Change>> changed_;
};

}  // namespace Kelvora::Data
