/*
 * Splits paths into keys and list places, and reads or changes the place they name in a tree. The
 * factory picks the locator: one that refuses access for a value without keys, a plain one for a
 * single key, else one that follows a path. The last walks down in its constructor as far as the
 * containers fit and remembers where it stopped; Set builds on from there, while Del acts only if
 * the whole way exists. Containers are shared references, so changes show in the caller's tree.
 */
#include "sdk/common/more/DataPath.h"

#include "base/Errors.h"

namespace Kelvora::Data {
namespace {

std::optional<Value> Step(const Value& container, const Segment& at) {
  if (const auto* key = std::get_if<std::string>(&at)) {
    const DictionaryRef dictionary = container.AsDictionary();
    const Value* found = dictionary ? dictionary->Find(*key) : nullptr;
    return found ? std::optional(*found) : std::nullopt;
  }
  // A negative place would turn into a huge one here and fail the size check below.
  const auto index = static_cast<std::size_t>(std::get<std::int32_t>(at));
  const ListRef list = container.AsList();
  return list && index < list->size() ? std::optional((*list)[index]) : std::nullopt;
}

// A segment can only be looked up in the container that fits it.
bool Fits(const Value& container, const Segment& at) {
  return std::holds_alternative<std::string>(at) ? container.AsDictionary() != nullptr
                                                 : container.AsList() != nullptr;
}

// A few characters from outside must not fill the memory.
constexpr std::size_t mostMissingItems = 100'000, mostSegments = 200;

std::string KeyOf(std::string_view written) {
  std::string key(written);
  std::erase(key, '\\');
  return key;
}

}  // namespace

// "a.b[2]" gives "a", "b" and 2. A path begins with a key, so "[2]" gives an empty key and then 2,
// and "" gives one empty key.
std::optional<Segments> SplitObjPath(std::string_view path) {
  Segments segments;
  std::size_t i = 0;
  for (bool isKey = true;;) {
    const std::size_t start = i;
    if (isKey) {
      for (; i < path.size() && path[i] != '.' && path[i] != '['; ++i) {
        // Steps over the escaped character, so the point in "a\.b" doesn't end the key. KeyOf
        // drops the backslash afterwards.
        if (path[i] == '\\') ++i;
      }
      if (i > path.size()) return {};  // nothing behind the last backslash
      segments.emplace_back(KeyOf(path.substr(start, i - start)));
    } else {
      std::int64_t index = 0;
      for (; i < path.size() && path[i] >= '0' && path[i] <= '9'; ++i) {
        index = index * 10 + (path[i] - '0');
        // Checked after each digit, so the 64-bit index can't overflow however long the text is:
        // 2147483647 passes, 2147483648 is refused.
        if (index > std::numeric_limits<std::int32_t>::max()) return {};
      }
      // Without a digit there is no place: "a[]" and "a[-1]" end here.
      if (i == start) return {};
      if (i < path.size() && path[i] == ']') {
        ++i;
      } else if (i < path.size() && path[i] != '.' && path[i] != '[') {
        return {};
      }
      segments.emplace_back(static_cast<std::int32_t>(index));
    }
    if (i == path.size()) return segments;
    isKey = path[i++] == '.';
  }
}

std::optional<Segments> SplitObjKeyPath(const Keys& keys) {
  Segments segments;
  for (const Value& key : keys) {
    if (const auto* path = key.As<std::string>()) {
      const auto split = SplitObjPath(*path);
      if (!split) return {};
      segments.insert(segments.end(), split->begin(), split->end());
    } else if (IsNumber(key)) {
      // Convert rounds fractions, so 1.6 names place 2. A negative number, or one beyond 32 bits,
      // makes the whole path invalid.
      const auto index = Convert(key, std::int32_t());
      if (!index || *index->As<std::int32_t>() < 0) return {};
      segments.emplace_back(*index->As<std::int32_t>());
    }
  }
  return segments;
}

std::string buildDottedPath(const Keys& keys) {
  std::string path;
  bool isFirst = true;
  for (const Value& key : keys) {
    if (IsNumber(key)) {
      path += fmt::format("[{}]", TextOf(key));
    } else {
      // Only texts clear the flag, and numbers never get a point: {"a", 2, "b"} becomes "a[2].b".
      path += (std::exchange(isFirst, false) ? "" : ".") + TextOf(key);
    }
  }
  return path;
}

KeyLocator::KeyLocator(DictionaryRef dictionary, std::string key)
    : dictionary_(std::move(dictionary)), key_(std::move(key)) {
  // The other methods use the dictionary without a check and rely on this one.
  if (!dictionary_) throw Quorvel::ArgumentNullError("dict");
}

Value KeyLocator::Get() const {
  const Value* found = dictionary_->Find(key_);
  return found ? *found : Value();
}

PathLocator::PathLocator(Value root, const Keys& keys)
    : PathLocator(std::move(root), SplitObjKeyPath(keys), buildDottedPath(keys)) {}

PathLocator::PathLocator(Value root, std::string_view path)
    : PathLocator(std::move(root), SplitObjPath(path), std::string(path)) {}

// For "a.b[1]" in {"a": {"b": [10, 20]}} the loop moves tip_ to the list, tipIndex_ ends at 2, and
// value_ becomes 20. If "b" is missing or holds no list, the walk stops with tip_ at the inner
// dictionary, tipIndex_ at 1 and value_ empty.
PathLocator::PathLocator(Value root, std::optional<Segments> subscripts, std::string path)
    : tip_(std::move(root)), path_(std::move(path)) {
  if (!subscripts || subscripts->empty()) throw DataError("Invalid path", path_);
  subscripts_ = *std::move(subscripts);
  lastIndex_ = subscripts_.size() - 1;
  for (; tipIndex_ < lastIndex_; ++tipIndex_) {
    auto found = Step(tip_, subscripts_[tipIndex_]);
    if (!found || !Fits(*found, subscripts_[tipIndex_ + 1])) return;
    tip_ = *std::move(found);
  }
  value_ = Step(tip_, subscripts_[lastIndex_]);
}

void PathLocator::Put(const Segment& at, Value item) {
  // Can only fail for the root: each later tip_ was either checked by Fits or made by Set for the
  // segment that follows.
  if (!Fits(tip_, at)) throw DataError("Invalid path", path_);
  if (const auto* key = std::get_if<std::string>(&at)) {
    (*tip_.AsDictionary())[*key] = std::move(item);
    return;
  }
  const auto index = static_cast<std::size_t>(std::get<std::int32_t>(at));
  List& list = *tip_.AsList();
  // The gap is filled with nulls: writing place 5 of a list with 3 items adds nulls at 3 and 4.
  if (list.size() <= index) list.resize(index + 1);
  list[index] = std::move(item);
}

// The limits are checked before the first Put, so a refused path leaves the tree as it was. Only
// the container at tip_ can already have items; those below it will be new and count from size 0.
void PathLocator::Set(Value item) {
  std::size_t missing = 0;  // items on the way to the place
  for (std::size_t i = tipIndex_; i <= lastIndex_; ++i) {
    const auto* index = std::get_if<std::int32_t>(&subscripts_[i]);
    const ListRef list = i == tipIndex_ ? tip_.AsList() : nullptr;
    const std::size_t size = list ? list->size() : 0;
    if (index && static_cast<std::size_t>(*index) > size) missing += static_cast<std::size_t>(*index) - size;
  }
  if (missing > mostMissingItems || subscripts_.size() > mostSegments) throw DataError("Invalid path", path_);
  for (; tipIndex_ < lastIndex_; ++tipIndex_) {
    const bool isKey = std::holds_alternative<std::string>(subscripts_[tipIndex_ + 1]);
    Value container = isKey ? Value(std::make_shared<Dictionary>()) : Value(std::make_shared<List>());
    // The copy put into the tree and the one that becomes tip_ share one container, so what later
    // steps add below it lands in the tree.
    Put(subscripts_[tipIndex_], container);
    tip_ = std::move(container);
  }
  Put(subscripts_[lastIndex_], std::move(item));
}

void PathLocator::Del() {
  // Looks again instead of trusting value_, as the tree may have changed since. Without this check
  // the resize below could lengthen a list that is too short.
  if (tipIndex_ < lastIndex_ || !Step(tip_, subscripts_[lastIndex_])) return;
  if (const auto* key = std::get_if<std::string>(&subscripts_[lastIndex_])) {
    tip_.AsDictionary()->Remove(*key);
  } else {
    tip_.AsList()->resize(static_cast<std::size_t>(std::get<std::int32_t>(subscripts_[lastIndex_])));
  }
}

void NonDictLocator::Refuse(std::string_view access) const {
  throw DataError(fmt::format("Non-Dictionary {} access: {}", access, type_), path_);
}

std::unique_ptr<ILocator> LocatorFactory::create(const Value& value, const Keys& keys) {
  if (keys.empty()) throw DataError("At least one element must be used as key or path");
  const auto* first = keys.front().As<std::string>();
  if (!first) throw DataError("The initial key or path must be a string");
  const DictionaryRef dictionary = value.AsDictionary();
  if (!dictionary) return std::make_unique<NonDictLocator>(value, buildDottedPath(keys));
  if (keys.size() > 1) return std::make_unique<PathLocator>(value, keys);
  // A single key without "." or "[" is never split, so a backslash in it stays part of the key.
  // With more keys, each text is read as a path.
  if (first->find_first_of(".[") != std::string::npos) {
    return std::make_unique<PathLocator>(value, std::string_view(*first));
  }
  return std::make_unique<KeyLocator>(dictionary, *first);
}

}  // namespace Kelvora::Data
