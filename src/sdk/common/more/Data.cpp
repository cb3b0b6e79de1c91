/*
 * Reads, writes, copies and merges trees of dictionaries and lists. Access by path or by keys goes
 * through a locator made for the call, and Set on a DictionaryRef takes that way only when the key
 * has a dot. Containers are held by shared references, so a change made through one holder is seen
 * by the others. Clone cuts that tie, and MergeData starts from such a copy, which leaves both of
 * its arguments as they were.
 */
#include "sdk/common/more/Data.h"

#include <typeindex>

#include "base/Errors.h"
#include "sdk/common/more/DataJson.h"

namespace Kelvora::Data {

std::unique_ptr<ILocator> Locator(const Value& value, const Keys& keys) {
  return LocatorFactory::create(value, keys);
}

std::unique_ptr<ILocator> Locator(const Value& value, const std::string& path) {
  return LocatorFactory::create(value, Keys{path});
}

DataError MissingProperty(const Value& container, std::string_view path) {
  return DataError("Missing property: j=" + JSON::Stringify(container), path);
}

DataError TypeMismatch(const Value::Variant& expected, const Value& found, const Value& container,
                       std::string_view path) {
  return DataError(fmt::format("Property type mismatch. Expected={} Found={} Data={}", TypeNameOf(expected),
                               TypeNameOf(found.Held()), JSON::Stringify(container)),
                   path);
}

bool Has(const Value& value, const Keys& keys) { return Locator(value, keys)->Exists(); }

void Set(const DictionaryRef& dictionary, const std::string& key, Value item) {
  if (!dictionary) return;
  if (key.contains('.')) {
    Locator(dictionary, key)->Set(std::move(item));
  } else {
    (*dictionary)[key] = std::move(item);
  }
}

void Set(const Value& value, const std::string& path, Value item) {
  Locator(value, path)->Set(std::move(item));
}

// A none item leaves the tree as it is: it neither clears an entry nor makes one.
void SetIfParamNotNull(const Value& value, const std::string& path, Value item) {
  if (!item.IsNone()) Set(value, path, std::move(item));
}

void SetPath(const Value& value, Value item, const Keys& keys) { Locator(value, keys)->Set(std::move(item)); }

void SetPathIfParamNotNull(const Value& value, Value item, const Keys& keys) {
  if (!item.IsNone()) SetPath(value, std::move(item), keys);
}

void Del(const Value& value, const Keys& keys) { Locator(value, keys)->Del(); }

DictionaryRef MakeDictionary(const List& keysAndValues) {
  const auto dictionary = std::make_shared<Dictionary>();
  // Keys sit at the even places with their values right behind them, so an odd count means a key
  // without a value.
  if (keysAndValues.size() % 2) throw Quorvel::ArgumentError("the last key has no value", "args");
  for (std::size_t i = 0; i < keysAndValues.size(); i += 2) {
    const auto* key = keysAndValues[i].As<std::string>();
    if (!key) throw Quorvel::ArgumentError("a key is no text", "args");
    if (dictionary->Contains(*key))
      throw Quorvel::ArgumentError("the key \"" + *key + "\" is repeated", "args");
    (*dictionary)[*key] = keysAndValues[i + 1];
  }
  return dictionary;
}

namespace {

// Adds the key or place to an error from below. Each container on the way up wraps the error once
// more, so a failure at place 2 of a list under "cards" passes through "[2]" first and "cards"
// next.
Value CloneAt(const Value& value, std::string_view path) {
  try {
    return Clone(value);
  } catch (const std::exception&) {
    throw DataError(std::current_exception(), path);
  }
}

}  // namespace

Value Clone(const Value& value) {
  if (const DictionaryRef dictionary = value.AsDictionary()) {
    const auto copy = std::make_shared<Dictionary>();
    for (const auto& [key, item] : *dictionary) (*copy)[key] = CloneAt(item, key);
    return copy;
  }
  if (const ListRef list = value.AsList()) {
    const auto copy = std::make_shared<List>();
    copy->reserve(list->size());
    for (std::size_t i = 0; i < list->size(); ++i) {
      copy->push_back(CloneAt((*list)[i], fmt::format("[{}]", i)));
    }
    return copy;
  }
  const auto* object = value.As<Foreign>();
  // Of the foreign objects only a std::type_index passes, and it is handed on as it is.
  if (object && (*object)->type() != typeid(std::type_index)) {
    throw DataError("Can't clone object with invalid data type '" + TypeNameOf(value.Held()) + "'");
  }
  return value;
}

// With `into` {a: [1], b: {x: 1}} and `value` {a: 2, b: {y: 3}} the result is {a: [1, 2], b: {x:
// 1, y: 3}}. A list grows by the items of another list, or by the single value when that is no
// list.
DictionaryRef MergeData(const DictionaryRef& value, const DictionaryRef& into) {
  if (!value || !into) throw Quorvel::ArgumentNullError(value ? "into" : "value");
  const DictionaryRef result = Clone(into).AsDictionary();
  for (const auto& [key, item] : *value) {
    const Value* old = into->Find(key);
    if (const ListRef oldList = old ? old->AsList() : nullptr) {
      // A copy, since appending to oldList itself would change `into`.
      const auto list = std::make_shared<List>(*oldList);
      if (const ListRef more = item.AsList()) {
        list->insert(list->end(), more->begin(), more->end());
      } else {
        list->push_back(item);
      }
      (*result)[key] = list;
    } else if (old && old->AsDictionary() && item.AsDictionary()) {
      (*result)[key] = MergeData(item.AsDictionary(), old->AsDictionary());
    } else {
      (*result)[key] = item;
    }
  }
  return result;
}

void AddAll(const DictionaryRef& target, const DictionaryRef& other) {
  if (!target || !other) throw Quorvel::ArgumentNullError(target ? "other" : "target");
  const Dictionary entries = *other;  // it can be the target, which grows
  for (const auto& [key, item] : entries) {
    if (target->Contains(key)) {
      Set(target, key, item);
    } else {
      (*target)[key] = item;
    }
  }
}

std::exception_ptr FindError(const ListRef& list) {
  if (!list) return {};
  for (const Value& item : *list) {
    const auto* object = item.As<Foreign>();
    // Given a pointer, any_cast answers a different type with null instead of throwing, so other
    // foreign objects are passed over.
    const auto* error = object ? std::any_cast<std::exception_ptr>(object->get()) : nullptr;
    if (error) return *error;
  }
  return {};
}

}  // namespace Kelvora::Data
