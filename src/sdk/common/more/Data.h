#pragma once

#include "sdk/common/more/DataPath.h"

// Reads and writes of trees by one key, by a path or by keys:
//
//   const Value tree = JSON::Parse(text);
//   Get<std::int32_t>(tree, "owner.cards[2].value");  // throws DataError when it is missing
//   Opt<std::string>(tree, "owner.name", "nobody");
//   Set(tree, "owner.address.city", "Oslo");          // makes owner and address
//
// A DictionaryRef takes a key without "." literally, even with "[" in it. What is there but none reads as T's
// default from a dictionary, and as missing by path or keys.
namespace Kelvora::Data {

// What an operation somewhere else brought.
struct AsyncOpResponse {
  bool ok = false, isCached = false;
  std::int32_t age = 0;
  DictionaryRef result;
};

std::unique_ptr<ILocator> Locator(const Value& value, const Keys& keys);
std::unique_ptr<ILocator> Locator(const Value& value, const std::string& path);

DataError MissingProperty(const Value& container, std::string_view path);
DataError TypeMismatch(const Value::Variant& expected, const Value& found, const Value& container,
                       std::string_view path);

// The value as a T, converted where that is possible; T's default for none.
template <class T>
T ProcessValue(const Value& found, const Value& container, std::string_view path) {
  if constexpr (std::same_as<T, Value>) {
    return found;
  } else {
    if (found.IsNone()) return T();
    const Value::Variant like(std::in_place_type<T>);
    const auto converted = Convert(found, like);
    if (!converted) throw TypeMismatch(like, found, container, path);
    return *converted->template As<T>();
  }
}

template <class T>
T GetProperty(const Value& value, const Keys& keys) {
  return ProcessValue<T>(Locator(value, keys)->Get(), value, buildDottedPath(keys));
}
template <class T>
T GetProperty(const Value& value, const std::string& path) {
  return GetProperty<T>(value, Keys{path});
}

template <class T>
T Get(const Value& value, const Keys& keys) {
  const Value found = Locator(value, keys)->Get();
  if (found.IsNone()) throw MissingProperty(value, buildDottedPath(keys));
  return ProcessValue<T>(found, value, buildDottedPath(keys));
}
template <class T>
T Get(const DictionaryRef& dictionary, const std::string& key) {
  if (!dictionary) throw DataError("Null obj attempted to access key: " + key);
  if (key.contains('.')) return Get<T>(Value(dictionary), Keys{key});
  const Value* found = dictionary->Find(key);
  if (!found) throw MissingProperty(dictionary, key);
  return ProcessValue<T>(*found, dictionary, key);
}
template <class T>
T Get(const Value& value, const std::string& key) {
  const DictionaryRef dictionary = value.AsDictionary();
  return dictionary ? Get<T>(dictionary, key) : Get<T>(value, Keys{key});
}

template <class T>
T OptPath(const Value& value, T fallback, const Keys& keys) {
  const Value found = Locator(value, keys)->Get();
  return found.IsNone() ? fallback : ProcessValue<T>(found, value, buildDottedPath(keys));
}
template <class T>
T Opt(const DictionaryRef& dictionary, const std::string& key, T fallback) {
  if (key.contains('.')) return OptPath<T>(Value(dictionary), std::move(fallback), Keys{key});
  const Value* found = dictionary ? dictionary->Find(key) : nullptr;
  return found ? ProcessValue<T>(*found, dictionary, key) : fallback;
}
template <class T>
T Opt(const Value& value, const std::string& path, T fallback) {
  const DictionaryRef dictionary = value.AsDictionary();
  return dictionary ? Opt<T>(dictionary, path, std::move(fallback))
                    : OptPath<T>(value, std::move(fallback), Keys{path});
}
// Through dictionaries in dictionaries, key by key.
template <class T, class... More>
T OptPath(const DictionaryRef& dictionary, T fallback, const std::string& key, const More&... more) {
  if constexpr (sizeof...(more) == 0) {
    return Opt<T>(dictionary, key, std::move(fallback));
  } else {
    const Value* found = dictionary ? dictionary->Find(key) : nullptr;
    return found ? OptPath<T>(found->AsDictionary(), std::move(fallback), more...) : fallback;
  }
}

// Reads, and first stores `initial` where nothing is. `initial` can be a function, called only then.
template <class T, class Initial>
T GetPathOSD(const Value& value, Initial&& initial, const Keys& keys) {
  const auto locator = Locator(value, keys);
  if (locator->Get().IsNone()) {
    if constexpr (std::invocable<Initial>) {
      locator->Set(Value(initial()));
    } else {
      locator->Set(Value(std::forward<Initial>(initial)));
    }
  }
  return GetProperty<T>(value, keys);
}
template <class T, class Initial>
T GetOSD(const Value& value, const std::string& path, Initial&& initial) {
  return GetPathOSD<T>(value, std::forward<Initial>(initial), Keys{path});
}

bool Has(const Value& value, const Keys& keys);
// Whether a value is there that reads as a T.
template <class T>
bool Has(const ILocator& locator) {
  if (!locator.Exists()) return false;
  const Value found = locator.Get();
  return found.IsNone() || Convert(found, Value::Variant(std::in_place_type<T>));
}
template <class T>
bool Has(const Value& value, const Keys& keys) {
  return Has<T>(*Locator(value, keys));
}

// For a value that must be a T without conversion; throws std::bad_cast.
template <class T>
T CastValueIfNotNull(const Value& value, const Value& found, std::string_view path) {
  if (found.IsNone()) throw MissingProperty(value, path);
  if (const T* typed = found.As<T>()) return *typed;
  throw std::bad_cast();
}

void Set(const DictionaryRef& dictionary, const std::string& key, Value item);
void Set(const Value& value, const std::string& path, Value item);
void SetIfParamNotNull(const Value& value, const std::string& path, Value item);
void SetPath(const Value& value, Value item, const Keys& keys);
void SetPathIfParamNotNull(const Value& value, Value item, const Keys& keys);
void Del(const Value& value, const Keys& keys);

DictionaryRef MakeDictionary(const List& keysAndValues);
// Obj("a", 1, "b", Arr(2, 3)); a repeated key throws ArgumentError.
template <class... A>
DictionaryRef Obj(A&&... keysAndValues) {
  return MakeDictionary(List{Value(std::forward<A>(keysAndValues))...});
}
template <class... A>
ListRef Arr(A&&... items) {
  return std::make_shared<List>(List{Value(std::forward<A>(items))...});
}
inline DictionaryRef As(const Value& value) { return value.AsDictionary(); }

// To the last container. Throws DataError for foreign objects.
Value Clone(const Value& value);
// A copy of `into` with the entries of `value` on top: lists grow, dictionaries merge, all else is replaced.
// The result shares what comes from `value`.
DictionaryRef MergeData(const DictionaryRef& value, const DictionaryRef& into);
void AddAll(const DictionaryRef& target, const DictionaryRef& other);
std::exception_ptr FindError(const ListRef& list);  // the first std::exception_ptr that a Foreign holds
inline const Value& Validate(const Value& value, const Value& /*root*/) { return value; }

}  // namespace Kelvora::Data
