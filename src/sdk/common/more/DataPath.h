#pragma once

#include "sdk/common/more/DataValue.h"

// Places in a tree, as a path "a.b[2].c" or as keys {"a", "b", 2, "c"}. A backslash takes the character
// behind it into the key: "a\.b" is one key. No path can name a key that holds a backslash.
namespace Kelvora::Data {

using Keys = List;  // texts are paths themselves, numbers are places in lists
using Segment = std::variant<std::string, std::int32_t>;
using Segments = std::vector<Segment>;

std::optional<Segments> SplitObjPath(std::string_view path);  // nothing for what is no path
std::optional<Segments> SplitObjKeyPath(const Keys& keys);
std::string buildDottedPath(const Keys& keys);  // for messages: nothing is escaped

// One place, looked up once: after Set and Del it still tells what was there before.
class ILocator {
 public:
  virtual ~ILocator() = default;
  virtual bool Exists() const = 0;
  virtual Value Get() const = 0;  // none for what doesn't exist
  virtual void Set(Value item) = 0;
  virtual void Del() = 0;
};

// One key taken as it is written.
class KeyLocator : public ILocator {
 public:
  KeyLocator(DictionaryRef dictionary, std::string key);
  bool Exists() const override { return dictionary_->Contains(key_); }
  Value Get() const override;
  void Set(Value item) override { (*dictionary_)[key_] = std::move(item); }
  void Del() override { dictionary_->Remove(key_); }

 private:
  DictionaryRef dictionary_;
  std::string key_;
};

// Set makes the containers that are missing on the way, and replaces what is no container; a path with
// more than 200 keys, or one that needs more than 100,000 empty items, is refused. Del of a place in
// a list takes everything behind it along.
class PathLocator : public ILocator {
 public:
  PathLocator(Value root, const Keys& keys);
  PathLocator(Value root, std::string_view path);
  bool Exists() const override { return value_.has_value(); }
  Value Get() const override { return value_.value_or(Value()); }
  void Set(Value item) override;
  void Del() override;

 private:
  PathLocator(Value root, std::optional<Segments> subscripts, std::string path);
  void Put(const Segment& at, Value item);

  Segments subscripts_;
  std::size_t lastIndex_, tipIndex_ = 0;
  // The deepest container on the way; tipIndex_ is the segment below it.
  Value tip_;
  std::string path_;
  std::optional<Value> value_;
};

// For values without keys: nothing exists there, and every access fails.
class NonDictLocator : public ILocator {
 public:
  NonDictLocator(const Value& value, std::string path)
      : type_(TypeNameOf(value.Held())), path_(std::move(path)) {}
  bool Exists() const override { return false; }
  Value Get() const override { Refuse("Get"); }
  void Set(Value) override { Refuse("Set"); }
  void Del() override { Refuse("Del"); }

 private:
  [[noreturn]] void Refuse(std::string_view access) const;

  std::string type_, path_;
};

namespace LocatorFactory {
std::unique_ptr<ILocator> create(const Value& value, const Keys& keys);
}

}  // namespace Kelvora::Data
