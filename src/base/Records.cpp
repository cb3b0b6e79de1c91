/*
 * Turns JSON into typed memory and back, led by type descriptions instead of templates. ReadValue
 * and WriteValue choose by kind and call themselves for contents; ReadRecord and WriteRecord go
 * through the fields of a class and hand each value back to them. The rules travel along
 * unchanged, and a Reading also carries the current path and the problems found. A misfit deep
 * inside is noted there and the walk goes on, so a caller that needs a flawless document must look
 * at the problems, not just at the result.
 */
#include "base/Records.h"

#include "base/Text.h"
#include "base/Utf8.h"

namespace Quorvel {
namespace {

constexpr std::string_view typeKey = "$type";

// Widens by the sign of the described type: the byte 0xFF comes out as -1 when signed and as 255
// when unsigned.
std::int64_t LoadInt(const ValueType& type, const void* value) {
  const auto load = [&]<class S, class U>(S, U) -> std::int64_t {
    if (type.Signed) return *static_cast<const S*>(value);
    return static_cast<std::int64_t>(*static_cast<const U*>(value));
  };
  switch (type.Size) {
    case 1:
      return load(std::int8_t(), std::uint8_t());
    case 2:
      return load(std::int16_t(), std::uint16_t());
    case 4:
      return load(std::int32_t(), std::uint32_t());
    default:
      return load(std::int64_t(), std::uint64_t());
  }
}

// Cuts to the size of the target, as two's complement does.
void StoreInt(const ValueType& type, void* value, std::int64_t number) {
  // The signed types serve unsigned targets as well, since the bits are the same: 200 stored in
  // one byte has the pattern of -56, and LoadInt reads it as 200 again if the type is unsigned.
  switch (type.Size) {
    case 1:
      *static_cast<std::int8_t*>(value) = static_cast<std::int8_t>(number);
      break;
    case 2:
      *static_cast<std::int16_t*>(value) = static_cast<std::int16_t>(number);
      break;
    case 4:
      *static_cast<std::int32_t*>(value) = static_cast<std::int32_t>(number);
      break;
    default:
      *static_cast<std::int64_t*>(value) = number;
      break;
  }
}

// Whether StoreInt would keep the number whole. One byte takes -128 to 127 when signed and 0 to
// 255 when unsigned.
bool Fits(const ValueType& type, std::int64_t number) {
  // Eight bytes are settled first, because a shift by 64 bits below would be undefined. The number
  // is already a 64-bit one, so only a negative value for an unsigned type can fail.
  if (type.Size >= 8) return type.Signed || number >= 0;
  const int bits = type.Size * 8;
  if (type.Signed)
    return number >= -(std::int64_t(1) << (bits - 1)) && number < (std::int64_t(1) << (bits - 1));
  return number >= 0 && number < (std::int64_t(1) << bits);
}

// A value without a name reads as 0, or as absent where the field is optional: that is why this can refuse.
std::optional<std::int64_t> ReadEnum(const ValueType& type, const Json& json) {
  const EnumInfo* info = Types::FindEnum(*type.Cpp);
  std::optional<std::int64_t> number;
  if (json.IsInt()) {
    number = static_cast<std::int32_t>(json.Int());
  } else if (json.IsText()) {
    // The exact name, the name in lower case, or digits as the program writes them.
    const std::string& text = json.Text();
    if (info) number = info->Find(text);
    // Only a text without capitals gets this second lookup, so "red" may find a name that "rED"
    // does not.
    if (info && !number && std::ranges::none_of(text, [](char c) { return c >= 'A' && c <= 'Z'; }))
      number = info->Find(text, true);
    if (!number) number = ToNumber<std::int32_t>(text);
  }
  // Numbers have to carry a name too, but only where the enumeration is listed. Without an entry
  // for it, any number passes.
  if (number && info && info->NameOf(*number).empty()) return std::nullopt;
  return number;
}

// Decides what WriteRecord leaves out under OmitDefaults. For an optional only absence counts, so
// one that holds 0 is still written. Records, references and custom values are not looked into and
// count as worth writing.
bool IsDefault(const ValueType& type, const void* value) {
  switch (type.Kind) {
    case ValueKind::Bool:
      return !*static_cast<const bool*>(value);
    case ValueKind::Int:
    case ValueKind::Enum:
      return LoadInt(type, value) == 0;
    case ValueKind::Float:
      return type.Size == 4 ? *static_cast<const float*>(value) == 0
                            : *static_cast<const double*>(value) == 0;
    case ValueKind::Text:
      return static_cast<const std::string*>(value)->empty();
    case ValueKind::Json:
      return static_cast<const Json*>(value)->IsNull();
    case ValueKind::Optional:
      return !type.Optional->Get(value);
    case ValueKind::List:
      return type.List->Size(value) == 0;
    case ValueKind::Map: {
      bool isEmpty = true;
      // The walk is used only to learn whether there is an entry at all.
      type.Map->Walk(value, [&](const void*, const void*) { isEmpty = false; });
      return isEmpty;
    }
    case ValueKind::Pointer: {
      const std::type_info* runtimeType = nullptr;
      return !type.Pointer->Get(value, runtimeType);
    }
    default:
      return false;
  }
}

// Whether a member says no more than leaving it out would. An optional one says something with a 0.
bool MeansDefault(const ValueType& type, const Json& json) {
  switch (type.Kind) {
    case ValueKind::Bool:
      return json.IsBool() && !json.Bool();
    case ValueKind::Int:
    case ValueKind::Float:
      return json.IsNumber() && json.Double() == 0;
    case ValueKind::Enum:
      // A name that cannot be read counts as 0 here, so under OmitDefaults ReadRecord passes over
      // the member before ReadValue sees it.
      return ReadEnum(type, json).value_or(0) == 0;
    case ValueKind::Text:
    case ValueKind::List:
    case ValueKind::Map:
    case ValueKind::Pointer:
    case ValueKind::Optional:
      return json.IsNull();
    default:
      return false;
  }
}

std::string EnumExpectation(const ValueType& type, const Json& json) {
  const EnumInfo* info = Types::FindEnum(*type.Cpp);
  return fmt::format("a name of {}, not {}", info ? info->Name : type.Cpp->name(), json.Write());
}

// Keys are texts in JSON whatever their type.
bool ReadKey(const ValueType& type, void* key, const std::string& text, Reading& reading) {
  switch (type.Kind) {
    case ValueKind::Text:
      *static_cast<std::string*>(key) = text;
      return true;
    case ValueKind::Int:
      // The range is checked before storing, or "300" would end up as 44 in a one-byte key.
      if (const auto number = ToNumber<std::int64_t>(text); number && Fits(type, *number)) {
        StoreInt(type, key, *number);
        return true;
      }
      break;
    case ValueKind::Float:
      if (const auto number = ToNumber<double>(text);
          number && std::isfinite(*number)) {  // "nan" has no place
        if (type.Size == 4) {
          *static_cast<float*>(key) = static_cast<float>(*number);
        } else {
          *static_cast<double*>(key) = *number;
        }
        return true;
      }
      break;
    case ValueKind::Enum:
      // Wrapped as a JSON text, the key follows the same rules as an enumeration value: exact
      // name, lower case or digits.
      if (const auto number = ReadEnum(type, Json(text))) {
        StoreInt(type, key, *number);
        return true;
      }
      // An unknown name from a server drops the entry without a problem being noted.
      if (reading.Rules.FromServer) return false;
      break;
    default:
      break;
  }
  reading.Refuse("not a key of this map");
  return false;
}

// The counterpart of ReadKey. Enumeration keys are written by name whatever EnumsAsNames says, and
// one without a name falls through to its digits at the end.
std::string WriteKey(const ValueType& type, const void* key) {
  if (type.Kind == ValueKind::Text) return *static_cast<const std::string*>(key);
  if (type.Kind == ValueKind::Enum) {
    const EnumInfo* info = Types::FindEnum(*type.Cpp);
    const auto name = info ? info->NameOf(LoadInt(type, key)) : std::string_view();
    if (!name.empty()) return std::string(name);
  }
  if (type.Kind == ValueKind::Float) {
    return type.Size == 4 ? fmt::format("{}", *static_cast<const float*>(key))
                          : fmt::format("{}", *static_cast<const double*>(key));
  }
  return fmt::format("{}", LoadInt(type, key));
}

// Picks the class, makes an object of it, fills it and only then hands it to the pointer. On
// failure the pointer keeps what it held.
bool ReadPointer(const ValueType& type, void* pointer, const Json& json, Reading& reading) {
  if (json.IsNull()) {
    type.Pointer->Adopt(pointer, nullptr);
    return true;
  }
  const std::type_info& declared = *type.Element->Cpp;
  const ClassInfo* info = Types::FindClass(declared);
  if (const Json* named = json.Find(typeKey); named && reading.Rules.TypeNames) {
    std::string_view name = named->Text();
    const auto& rules = reading.Rules;
    // The length is checked as well because prefix and suffix could share characters: with "ab"
    // and "bc", the text "abc" passes both tests, yet its 3 characters are fewer than the 4
    // needed, and the subtraction below would wrap around.
    if (!name.starts_with(rules.TypePrefix) || !name.ends_with(rules.TypeSuffix) ||
        name.size() < rules.TypePrefix.size() + rules.TypeSuffix.size()) {
      reading.Refuse(fmt::format("unknown \"$type\" \"{}\"", name));
      return false;
    }
    name =
        name.substr(rules.TypePrefix.size(), name.size() - rules.TypePrefix.size() - rules.TypeSuffix.size());
    info = Types::FindClass(name, declared);
    if (!info) {  // only listed classes can ever be made
      reading.Refuse(fmt::format("unknown \"$type\" \"{}\"", named->Text()));
      return false;
    }
  }
  // Reached with the declared class when no "$type" was given or type names are switched off.
  if (!info || !info->Create) {
    reading.Refuse("a value of this abstract class needs a \"$type\"");
    return false;
  }
  // Until Adopt takes it, the object belongs to this function, so the failing path has to destroy
  // it. ReadRecord fails here only if the JSON is not an object; members that do not fit leave
  // problems, and the object is still adopted.
  void* object = info->Create();
  if (!ReadRecord(*info, object, json, reading)) {
    info->Destroy(object);
    return false;
  }
  // The pointer needs the address of the declared base part, which can differ from that of the
  // whole object.
  type.Pointer->Adopt(pointer, info->CastTo(declared, object));
  return true;
}

}  // namespace

void Reading::Refuse(std::string_view reason) {
  // Further problems are dropped after the first 100, so a thoroughly broken document cannot pile
  // them up without end.
  if (Problems.size() >= 100) return;
  Problems.push_back(path_.empty() ? std::string(reason) : fmt::format("{}: {}", path_, reason));
}

// Remembers the length of the path before adding to it, and the destructor cuts back to that
// length. Places must therefore end in the reverse order of their making, as nested scopes do.
// "Board" becomes "Board.Cards", then "Board.Cards[7]", and shrinks again step by step.
Reading::Place::Place(Reading& reading, std::string_view member)
    : reading_(reading), length_(reading.path_.size()) {
  if (length_ > 0) reading.path_ += '.';
  // Keys come from the document and may be of any length, so at most 100 bytes of one go into the
  // path.
  reading.path_ += member.substr(0, 100);
}
Reading::Place::Place(Reading& reading, std::size_t index)
    : reading_(reading), length_(reading.path_.size()) {
  reading.path_ += fmt::format("[{}]", index);
}

bool ReadValue(const ValueType& type, void* value, const Json& json, Reading& reading) {
  const auto refuse = [&](std::string_view expected) {
    reading.Refuse(fmt::format("expected {}", expected));
    return false;
  };
  switch (type.Kind) {
    case ValueKind::Bool:
      if (!json.IsBool()) return refuse("true or false");
      *static_cast<bool*>(value) = json.Bool();
      return true;
    case ValueKind::Int: {
      const double number = json.Double(0.5);  // 0.5 stands for "no number" and is refused like any fraction
      if (number != std::floor(number)) return refuse("a whole number");
      // A number not held as an integer must also stay below 9.2e18 in size, a little under the
      // 64-bit limit of about 9.22e18.
      if (!Fits(type, json.Int()) || (!json.IsInt() && std::abs(number) >= 9.2e18))
        return refuse("a smaller number");
      StoreInt(type, value, json.Int());
      return true;
    }
    case ValueKind::Float:
      if (!json.IsNumber()) return refuse("a number");
      if (type.Size == 4 && !IsFloat(json)) return refuse("a smaller number");
      if (type.Size == 4) {
        *static_cast<float*>(value) = static_cast<float>(json.Double());
      } else {
        *static_cast<double*>(value) = json.Double();
      }
      return true;
    case ValueKind::Text:
      if (!json.IsText() && !json.IsNull()) return refuse("a text");
      *static_cast<std::string*>(value) = json.Text();
      return true;
    case ValueKind::Enum: {
      const auto number = ReadEnum(type, json);
      // An unreadable value stores 0 even where it is then refused. Without
      // UnknownMembersAreProblems it passes as read.
      StoreInt(type, value, number.value_or(0));
      return number || !reading.Rules.UnknownMembersAreProblems || refuse(EnumExpectation(type, json));
    }
    case ValueKind::Json:
      *static_cast<Json*>(value) = json;
      return true;
    case ValueKind::Record: {
      if (reading.Rules.FromServer && json.IsNull()) return true;
      const ClassInfo* info = Types::FindClass(*type.Cpp);
      if (!info) return refuse(fmt::format("a type that is in the table, not {}", type.Cpp->name()));
      return ReadRecord(*info, value, json, reading);
    }
    case ValueKind::Optional:
      // Has to come before the reset below, which would wipe out the default that this rule keeps.
      if (json.IsNull() && reading.Rules.NullIsLeftOut) return true;
      // The enumeration is tried ahead of time because ReadValue would turn an unknown name into a
      // present 0. Here it makes the optional absent instead.
      if (json.IsNull() || (type.Element->Kind == ValueKind::Enum && !ReadEnum(*type.Element, json))) {
        type.Optional->Reset(value);
        return json.IsNull() || !reading.Rules.UnknownMembersAreProblems ||
               refuse(EnumExpectation(*type.Element, json));
      }
      // The content must exist before it can be read into, so a failed read has to take it away
      // again, or a bare default would look like a value that was given.
      if (ReadValue(*type.Element, type.Optional->Emplace(value), json, reading)) return true;
      type.Optional->Reset(value);
      return false;
    case ValueKind::List: {
      if (!json.IsList() && !json.IsNull()) return refuse("a list");
      // What the list held is replaced, not added to.
      type.List->Clear(value);
      for (std::size_t i = 0; i < json.Items().size(); ++i) {
        const bool isRecord =
            type.Element->Kind == ValueKind::Record || type.Element->Kind == ValueKind::Pointer;
        if (reading.Rules.FromServer && isRecord && json.Items()[i].IsNull()) continue;
        // The index is that of the document, not of the list. If a server sends a null record and
        // then a good one, the list gets one item, but its problems are reported under [1].
        const Reading::Place place(reading, i);
        // The result is ignored on purpose of the walk: an item that does not fit stays in the
        // list, so the items after it keep their positions.
        ReadValue(*type.Element, type.List->Append(value), json.Items()[i], reading);
      }
      return true;
    }
    case ValueKind::Map:
      if (!json.IsObject() && !json.IsNull()) return refuse("an object");
      type.Map->Clear(value);
      for (const JsonMember& member : json.Members()) {
        if (reading.Rules.TypeNames && member.Key == typeKey) continue;
        const Reading::Place place(reading, member.Key);
        // The key is filled in place through the callback, which answers whether it can be used.
        // Without an element there is nothing to read the member into.
        void* element =
            type.Map->Insert(value, [&](void* key) { return ReadKey(*type.Key, key, member.Key, reading); });
        if (element) ReadValue(*type.Element, element, member.Value, reading);
      }
      return true;
    case ValueKind::Pointer:
      return ReadPointer(type, value, json, reading);
    case ValueKind::Reference:
      // Whoever sets ReferencesComeLater has to bind the handle afterwards, as nothing is stored
      // here.
      return reading.ReferencesComeLater || refuse("no value, as this is a reference to an object");
    case ValueKind::Custom:
      return type.Custom->Read(value, json, reading);
  }
  return false;
}

// Reads members in the order of the document into an existing object; fields that are not
// mentioned keep their values. True means only that the JSON was acceptable as a record, since a
// member that fails is noted in the problems and the next one follows.
bool ReadRecord(const ClassInfo& info, void* object, const Json& json, Reading& reading) {
  if (reading.Rules.OmitDefaults && json.IsNull()) return true;
  if (!json.IsObject()) {
    reading.Refuse(fmt::format("expected an object with the members of {}", info.Name));
    return false;
  }
  for (const JsonMember& member : json.Members()) {
    // ReadPointer has dealt with the class name by now. Without this line it would be reported as
    // an unknown field under the strict rules.
    if (member.Key == typeKey) continue;
    const Reading::Place place(reading, member.Key);
    // An exact name wins over one that differs in case; two spellings in one document are rare and harmless.
    const FieldInfo* found = nullptr;
    void* owner = nullptr;
    // Follows the search up through the base classes. The owner is kept apart from it, because the
    // search may go on past a match that differs in case, while the field needs the address of the
    // class that declares it.
    void* part = object;
    for (const ClassInfo* at = &info; at; at = at->BaseClass()) {
      for (const FieldInfo& field : at->Fields) {
        const bool exact = field.JsonName == member.Key;
        // The first match in any case is only held in reserve. For the member "id", a field "Id"
        // in the derived class gives way to an exact "id" in a base.
        if (exact || (!found && Utf8::AreSameInAnyCase(field.JsonName, member.Key))) {
          found = &field;
          owner = part;
        }
        if (exact) break;
      }
      if (found && found->JsonName == member.Key) break;
      part = static_cast<std::byte*>(part) + at->BaseOffset;
    }
    if (!found) {
      if (reading.Rules.UnknownMembersAreProblems)
        reading.Refuse(fmt::format("{} has no such field", info.Name));
      continue;
    }
    // The field keeps what the object was made with: if that is 5 and the document says 0, it
    // stays 5 unless the field is optional.
    if (reading.Rules.OmitDefaults && MeansDefault(*found->Type, member.Value)) continue;
    ReadValue(*found->Type, found->In(owner), member.Value, reading);
  }
  return true;
}

// Builds the JSON for one value. OmitDefaults has no effect on the items of lists and maps
// themselves, only on fields of records, so a 0 in a list is written and positions hold.
Json WriteValue(const ValueType& type, const void* value, const JsonRules& rules) {
  switch (type.Kind) {
    case ValueKind::Bool:
      return *static_cast<const bool*>(value);
    case ValueKind::Int:
      return LoadInt(type, value);
    case ValueKind::Float:
      if (type.Size == 8) {
        const double number = *static_cast<const double*>(value);
        return rules.DoubleConverter ? rules.DoubleConverter(number) : Json(number);
      }
      // The detour through text takes the shortest digits that give the same float. A plain cast
      // would write 0.10000000149011612 for 0.1f.
      return ToNumber<double>(fmt::format("{}", *static_cast<const float*>(value)))
          .value_or(0);  // 0.1f as 0.1
    case ValueKind::Text:
      return *static_cast<const std::string*>(value);
    case ValueKind::Enum: {
      const std::int64_t number = LoadInt(type, value);
      const EnumInfo* info = rules.EnumsAsNames ? Types::FindEnum(*type.Cpp) : nullptr;
      const auto name = info ? info->NameOf(number) : std::string_view();
      // A number without a name is written as it is, even when names are asked for.
      return name.empty() ? Json(number) : Json(name);
    }
    case ValueKind::Json:
      return *static_cast<const Json*>(value);
    case ValueKind::Record: {
      const ClassInfo* info = Types::FindClass(*type.Cpp);
      return info ? WriteRecord(*info, value, rules) : Json();
    }
    case ValueKind::Optional: {
      const void* content = type.Optional->Get(value);
      return content ? WriteValue(*type.Element, content, rules) : Json();
    }
    case ValueKind::List: {
      Json list = Json::MakeList();
      const std::size_t size = type.List->Size(value);
      for (std::size_t i = 0; i < size; ++i)
        list.Add(WriteValue(*type.Element, type.List->At(value, i), rules));
      return list;
    }
    case ValueKind::Map: {
      Json object = Json::MakeObject();
      type.Map->Walk(value, [&](const void* key, const void* element) {
        object.Members().push_back({WriteKey(*type.Key, key), WriteValue(*type.Element, element, rules)});
      });
      return object;
    }
    case ValueKind::Pointer: {
      const std::type_info* runtimeType = nullptr;
      const void* object = type.Pointer->Get(value, runtimeType);
      // The runtime class is looked up, not the declared one, so fields of derived classes are
      // written too. One that is not in the table comes out as null.
      const ClassInfo* info = object ? Types::FindClass(*runtimeType) : nullptr;
      if (!info) return {};
      Json json = WriteRecord(*info, object, rules);
      // Without "$type" ReadPointer takes the declared class, so the name is needed only where the
      // two differ. Prefix and suffix must be the same in both directions, as reading strips what
      // is added here.
      if (rules.TypeNames && *runtimeType != *type.Element->Cpp) {
        json.Members().insert(
            json.Members().begin(),
            {std::string(typeKey), fmt::format("{}{}{}", rules.TypePrefix, info->Name, rules.TypeSuffix)});
      }
      return json;
    }
    case ValueKind::Reference:
      return {};
    case ValueKind::Custom:
      return type.Custom->Write(value, rules);
  }
  return {};
}

Json WriteRecord(const ClassInfo& info, const void* object, const JsonRules& rules) {
  Json json = Json::MakeObject();
  info.WalkFields(object, [&](const FieldInfo& field, const void* value) {
    // A reader does not assign what is missing. A field that starts out as something other than 0
    // or empty must therefore be optional, or its 0 would be lost on the way.
    if (rules.OmitDefaults && IsDefault(*field.Type, value)) return;
    json.Members().push_back({std::string(field.JsonName), WriteValue(*field.Type, value, rules)});
  });
  return json;
}

}  // namespace Quorvel
