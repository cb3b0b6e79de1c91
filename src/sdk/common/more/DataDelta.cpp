/*
 * Compares two dictionaries into a list of path entries, and plays such a list back onto a tree.
 * DeltaBuilder walks both sides together and collects everything in one list, which lets a
 * dictionary take back its own latest entries and put a single one in their place. Playing back
 * resolves each path through a locator in list order, so later entries act on what earlier ones
 * left.
 */
#include "sdk/common/more/DataDelta.h"

#include <algorithm>

#include "base/Errors.h"
#include "sdk/common/Log.h"
#include "sdk/common/more/Data.h"
#include "sdk/common/more/DataJson.h"

namespace Kelvora::Data {
namespace {

const Logger& DataLog() {
  static const Logger log("qz.data.Data");
  return log;
}

// A dot or an opening bracket in a key would read as a step of the path, so the key "a.b" is
// written as "a\.b".
std::string EscapeKey(std::string_view key) {
  std::string escaped;
  for (const char c : key) {
    if (c == '.' || c == '[') escaped += '\\';
    escaped += c;
  }
  return escaped;
}

class DeltaBuilder {
 public:
  const ListRef Delta = std::make_shared<List>();

  // The prefix is the path of the dictionaries with a dot behind it; nothing at the top.
  void BuildDelta(const Dictionary& before, const DictionaryRef& after, const std::string& prefix) {
    const std::size_t start = Delta->size();
    bool isNested = false;
    // Unlike ||, the |= makes the call on every pass, so keys are still compared once isNested is
    // true.
    for (const auto& [key, value] : before) isNested |= ProcessDelta(key, &value, after->Find(key), prefix);
    for (const auto& [key, value] : *after) {
      if (!before.Contains(key)) isNested |= ProcessDelta(key, nullptr, &value, prefix);
    }
    // With before {x: 1, y: 2} and after {x: 3, y: 4} under "p.", two new entries stand against
    // two old keys, so both give way to the one entry [p, after]. Nested comparisons rule this
    // out, as one key can then bring many entries or none. The top level has no path to be sent
    // under.
    const bool isAllChanged = before.size() >= 2 && Delta->size() - start >= before.size();
    if (isNested || !isAllChanged || prefix.empty()) return;
    Delta->resize(start);
    Add(prefix.substr(0, prefix.size() - 1), after);
  }

 private:
  template <class... V>
  void Add(std::string path, const V&... value) {
    Delta->push_back(Arr(std::move(path), value...));
  }

  // Whether both are containers, whose own entries were compared.
  bool Compare(const Value& before, const Value& after, const std::string& path, const std::string& name) {
    if (before.AsDictionary() && after.AsDictionary()) {
      BuildDelta(*before.AsDictionary(), after.AsDictionary(), path + ".");
      return true;
    }
    if (before.AsList() && after.AsList()) {
      BuildArrayDelta(*before.AsList(), *after.AsList(), path, name);
      return true;
    }
    // Numbers of different types but equal value make no entry.
    if (!ValuesEqual(before, after)) Add(path, after);
    return false;
  }

  bool ProcessDelta(const std::string& name, const Value* before, const Value* after,
                    const std::string& prefix) {
    if (name.contains('\\') || name.ends_with("<<")) return false;  // its path would be another entry's
    Value x = before ? *before : Value();
    const Value y = after ? *after : Value();
    // An invalid old number counts as none, so a valid new number is still written over it.
    if (!isValidNumber(x)) {
      DataLog().Error("Detected invalid number in delta: {}", name);
      x = {};
    }
    // A missing key and a key that holds none are equal here, so adding or removing a none makes
    // no entry.
    if (x == y || !isValidNumber(y)) return false;
    const std::string path = prefix + EscapeKey(name);
    if (before && after) return Compare(x, y, path, name);
    if (after) {
      Add(path, y);
    } else {
      Add(path);
    }
    return false;
  }

  // Compares place by place. From [1, 2, 3] to [1, 5] under "p" come [p[1], 5] and then [p[2]]:
  // one deletion at the new length stands for the whole tail.
  void BuildArrayDelta(const List& before, const List& after, const std::string& prefix,
                       const std::string& name) {
    for (std::size_t i = 0; i < after.size(); ++i) {
      const std::string path = fmt::format("{}[{}]", prefix, i);
      if (i >= before.size()) {
        if (isValidNumber(after[i])) Add(path, after[i]);
        continue;
      }
      Value x = before[i];
      if (!isValidNumber(x)) {
        DataLog().Error("Detected invalid number in delta array: {}", name);
        x = {};
      }
      if (x != after[i] && isValidNumber(after[i])) Compare(x, after[i], path, name);
    }
    if (after.size() < before.size()) Add(fmt::format("{}[{}]", prefix, after.size()));
  }
};

const std::string& PathOf(const List& entry) { return *entry.front().As<std::string>(); }

void ApplyEntry(const Value& tree, const List& entry) {
  const std::string& path = PathOf(entry);
  // The marker is no part of the path and is cut off before the lookup.
  if (path.ends_with("<<") && entry.size() > 1) {
    const auto locator = Locator(tree, path.substr(0, path.size() - 2));
    const ListRef old = locator->Get().AsList();
    // A list that is there grows in place; a new one reaches the tree only through the Set below.
    const ListRef list = old ? old : std::make_shared<List>();
    list->push_back(entry[1]);
    locator->Set(list);
  } else if (entry.size() == 1) {
    Locator(tree, path)->Del();
  } else {
    Locator(tree, path)->Set(entry[1]);
  }
}

}  // namespace

ListRef GetDelta(const DictionaryRef& before, const DictionaryRef& after) {
  if (!before || !after) throw Quorvel::ArgumentNullError(before ? "after" : "before");
  DeltaBuilder builder;
  builder.BuildDelta(*before, after, "");
  return builder.Delta;
}

// Only the copy is changed, so the caller's tree stays whole when an entry throws.
Value ApplyDelta(const Value& tree, const ListRef& delta) { return ApplyDeltaInPlace(Clone(tree), delta); }

Value ApplyDeltaInPlace(const Value& tree, const ListRef& delta) {
  if (!delta) return tree;
  for (const Value& item : *delta) {
    const ListRef entry = item.AsList();
    // Empty entries are passed over, as isDelta allows them too. An item that is no list falls
    // through to the error below.
    if (entry && entry->empty()) continue;
    if (!entry || !IsString(entry->front())) {
      throw Quorvel::ArgumentError("no entry of a delta: " + JSON::Stringify(item), "delta");
    }
    ApplyEntry(tree, *entry);
  }
  return tree;
}

// An empty list passes, as all_of holds for no items. This is stricter than applying, which
// ignores whatever follows an entry's second item.
bool isDelta(const List& list) {
  return std::ranges::all_of(list, [](const Value& item) {
    const ListRef entry = item.AsList();
    return entry && (entry->empty() || (entry->size() <= 2 && IsString(entry->front())));
  });
}

List GetKeysFromDeltas(const List& list) {
  List paths;
  if (!isDelta(list)) return paths;
  for (const Value& item : list) {
    if (!item.AsList()->empty()) paths.push_back(item.AsList()->front());
  }
  return paths;
}

List GetKeys(const Value& value) {
  if (const ListRef list = value.AsList()) return GetKeysFromDeltas(*list);
  const DictionaryRef dictionary = value.AsDictionary();
  if (!dictionary) {
    throw DataError(
        fmt::format("Can not get keys from a data structure which is not a list of deltas or dictionary. "
                    "Data={} Type={}",
                    JSON::Stringify(value), TypeNameOf(value.Held())));
  }
  List keys;
  for (const auto& [key, item] : *dictionary) keys.push_back(key);
  return keys;
}

bool ValuesEqual(const Value& a, const Value& b) {
  if (a == b) return true;
  // Each number is converted to the other's type and must match in both directions, so a
  // conversion that loses something one way isn't taken for equality.
  return IsNumber(a) && IsNumber(b) && Convert(a, b.Held()) == b && Convert(b, a.Held()) == a;
}

}  // namespace Kelvora::Data
