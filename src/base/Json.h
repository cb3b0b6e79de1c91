#pragma once

#include <expected>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Quorvel {

struct JsonMember;

// Where and why a text is no JSON. Lines and columns count from 1.
struct JsonError {
  std::string Message;
  int Line = 0, Column = 0;
  std::string ToText() const;
};

// A JSON value. Whole numbers keep 64 bits, others full double precision; objects keep their order.
// Reading a value as another kind gives the fallback, so a damaged document never throws.
class Json {
 public:
  enum class Kind { Null, Bool, Int, Double, Text, List, Object };
  using List = std::vector<Json>;
  using Object = std::vector<JsonMember>;

  Json();
  Json(std::nullptr_t) : Json() {}
  template <class T>
    requires std::is_arithmetic_v<T>
  Json(T value) : Json(Simple(static_cast<Widest<T>>(value))) {}
  Json(const char* text) : Json(std::string(text)) {}
  Json(std::string_view text) : Json(std::string(text)) {}
  Json(std::string text);
  Json(List items);
  Json(Object members);
  Json(const Json& other);
  Json(Json&& other) noexcept;
  Json& operator=(const Json& other);
  Json& operator=(Json&& other) noexcept;
  ~Json();
  static Json MakeList() { return Json(List()); }
  static Json MakeObject();

  // Refuses text after the value, and nesting beyond maxDepth. Comments (// and /* */) are allowed only in
  // files that people write.
  enum class Comments { Refuse, Allow };
  static std::expected<Json, JsonError> Parse(std::string_view text, Comments comments = Comments::Refuse,
                                              int maxDepth = 200);
  // On one line, or with line breaks when indent is above 0.
  std::string Write(int indent = 0) const;

  Kind GetKind() const { return static_cast<Kind>(value_.index()); }
  bool IsNull() const { return GetKind() == Kind::Null; }
  bool IsBool() const { return GetKind() == Kind::Bool; }
  bool IsInt() const { return GetKind() == Kind::Int; }
  bool IsNumber() const { return IsInt() || GetKind() == Kind::Double; }
  bool IsText() const { return GetKind() == Kind::Text; }
  bool IsList() const { return GetKind() == Kind::List; }
  bool IsObject() const { return GetKind() == Kind::Object; }

  bool Bool(bool fallback = false) const;
  std::int64_t Int(std::int64_t fallback = 0) const;  // doubles are cut towards zero
  double Double(double fallback = 0) const;
  const std::string& Text() const;  // "" when this is no text
  std::string Text(std::string_view fallback) const;

  // List items; an empty list when this is none. Add turns null into a list.
  const List& Items() const;
  List& Items();
  void Add(Json item);

  // Object members in their order; lookups give null for what is absent. Set turns null into an object.
  const Object& Members() const;
  Object& Members();
  const Json* Find(std::string_view key) const;
  Json* Find(std::string_view key);
  const Json& operator[](std::string_view key) const;
  const Json& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
  Json& Set(std::string_view key, Json value = {});
  bool Remove(std::string_view key);
  std::size_t Size() const;

  friend bool operator==(const Json& a, const Json& b);

 private:
  using Simple = std::variant<bool, std::int64_t, double>;
  template <class T>
  using Widest = std::conditional_t<std::is_same_v<T, bool>, bool,
                                    std::conditional_t<std::is_integral_v<T>, std::int64_t, double>>;
  explicit Json(Simple value);

  std::variant<std::monostate, bool, std::int64_t, double, std::string, List, Object> value_;
};

struct JsonMember {
  std::string Key;
  Json Value;
  friend bool operator==(const JsonMember&, const JsonMember&) = default;
};

}  // namespace Quorvel
