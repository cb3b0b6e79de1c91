#pragma once

#include "base/Types.h"

namespace Quorvel {

// What differs from one kind of document to the next.
struct JsonRules {
  // Writing: leave out false, 0, absent and empty; reading: they are not assigned. Where "empty" and "absent"
  // differ, the field is optional.
  bool OmitDefaults = false;
  bool EnumsAsNames = false;    // else as numbers; reading takes either
  bool TypeNames = false;       // a leading "$type" where the runtime class differs from the declared one
  std::string_view TypePrefix;  // around the class name in "$type"
  std::string_view TypeSuffix;
  bool UnknownMembersAreProblems = false;  // and unknown enumeration names: for files that people write
  // What a server sends that may be newer than this program: map keys without a name here are passed over,
  // and so is null in the place of a record.
  bool FromServer = false;
  bool NullIsLeftOut = false;                 // an optional member keeps its default
  Json (*DoubleConverter)(double) = nullptr;  // writes doubles, not floats, in another form than as numbers
};

// A walk through a document: the rules, and what was wrong where. Problems do not end the walk; the value
// they concern keeps its default.
class Reading {
 public:
  explicit Reading(const JsonRules& rules = {}) : Rules(rules) {}
  const JsonRules Rules;              // a copy: the default lives only as long as the call
  bool ReferencesComeLater = false;   // handles are left alone, for whoever binds them
  std::vector<std::string> Problems;  // "Board.Cards[7].Id: expected a whole number"

  void Refuse(std::string_view reason);

  // Names the member or item in whose scope problems are reported.
  class Place {
   public:
    Place(Reading& reading, std::string_view member);
    Place(Reading& reading, std::size_t index);
    ~Place() { reading_.path_.resize(length_); }
    Place(const Place&) = delete;

   private:
    Reading& reading_;
    std::size_t length_;
  };

 private:
  std::string path_;
};

// Whether a number of a document is one as a float, too: larger ones would become infinite.
inline bool IsFloat(const Json& json) {
  return json.IsNumber() && std::abs(json.Double()) <= std::numeric_limits<float>::max();
}

// The untyped walkers. False when the JSON does not fit; the value is then unchanged, lists and records
// excepted, which keep what did fit.
bool ReadValue(const ValueType& type, void* value, const Json& json, Reading& reading);
Json WriteValue(const ValueType& type, const void* value, const JsonRules& rules);
bool ReadRecord(const ClassInfo& info, void* object, const Json& json, Reading& reading);
Json WriteRecord(const ClassInfo& info, const void* object, const JsonRules& rules);

template <class T>
bool FromJson(const Json& json, T& value, Reading& reading) {
  return ReadValue(ValueTypeOf<T>(), &value, json, reading);
}
template <class T>
T FromJson(const Json& json, const JsonRules& rules = {}) {
  Reading reading(rules);
  T value{};
  FromJson(json, value, reading);
  return value;
}
template <class T>
Json ToJson(const T& value, const JsonRules& rules = {}) {
  return WriteValue(ValueTypeOf<T>(), &value, rules);
}

}  // namespace Quorvel
