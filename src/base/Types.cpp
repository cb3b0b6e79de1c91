/*
 * Keeps the program's class and enumeration descriptions in two tables and answers questions about
 * them. Static entries fill the tables through Types::Enter before main(); afterwards they are
 * only searched. A ClassInfo holds just its own members and the type of its base, so its methods
 * climb the hierarchy by asking the class table for each base in turn, shifting the object address
 * by BaseOffset at every step.
 */
#include "base/Types.h"

#include <deque>
#include <typeindex>

#include "base/Utf8.h"

namespace Quorvel {
namespace {

std::string_view WithoutUnderscores(std::string_view name) {
  while (name.ends_with('_')) name.remove_suffix(1);
  return name;
}

template <class Info>
struct Table {
  std::deque<Info> Entries;  // each stays where it is
  // The keys are views of the entries' names, so the text behind a name must live as long as the
  // program; the macros pass literals.
  std::unordered_multimap<std::string_view, const Info*> ByName;
  std::unordered_map<std::type_index, const Info*> ByType;

  const Info& Enter(Info info) {
    const Info& kept = Entries.emplace_back(std::move(info));
    ByName.emplace(kept.Name, &kept);
    // A type entered twice keeps its first entry here, while ByName holds both, and Find by name
    // then gives none.
    ByType.emplace(*kept.Type, &kept);
    return kept;
  }
  // The only one of that name among those that fit.
  template <class Fits>
  const Info* Find(std::string_view name, Fits fits) const {
    const Info* found = nullptr;
    for (auto [at, end] = ByName.equal_range(name); at != end; ++at) {
      if (!fits(*at->second)) continue;
      if (found) return nullptr;
      found = at->second;
    }
    return found;
  }
  const Info* Find(const std::type_info& type) const {
    const auto found = ByType.find(type);
    return found == ByType.end() ? nullptr : found->second;
  }
};

Table<ClassInfo>& Classes() {
  // Made at the first call, so static entries of any translation unit can use it, whichever is
  // initialised first.
  static Table<ClassInfo> table;
  return table;
}
Table<EnumInfo>& Enums() {
  static Table<EnumInfo> table;
  return table;
}

}  // namespace

const ClassInfo& Types::Enter(ClassInfo info) { return Classes().Enter(std::move(info)); }
void Types::Enter(EnumInfo info) { Enums().Enter(std::move(info)); }
const ClassInfo* Types::FindClass(std::string_view name, const std::type_info& base) {
  return Classes().Find(name, [&](const ClassInfo& info) { return info.IsA(base); });
}
const ClassInfo* Types::FindClass(const std::type_info& type) { return Classes().Find(type); }
const EnumInfo* Types::FindEnum(std::string_view name) {
  return Enums().Find(name, [](const EnumInfo&) { return true; });
}
const EnumInfo* Types::FindEnum(const std::type_info& type) { return Enums().Find(type); }

std::vector<const ClassInfo*> Types::ClassesBelow(const std::type_info& base) {
  std::vector<const ClassInfo*> found;
  for (const ClassInfo& info : Classes().Entries) {
    if (*info.Type != base && info.IsA(base)) found.push_back(&info);
  }
  // The order of entry depends on the order in which translation units are initialised; sorting
  // makes the result independent of it.
  std::ranges::sort(found, {}, &ClassInfo::Name);
  return found;
}

const ClassInfo* ClassInfo::BaseClass() const { return Base ? Types::FindClass(*Base) : nullptr; }

bool ClassInfo::IsA(const std::type_info& type) const {
  // The direct base is compared by type before any lookup, so it is recognised even when it has no
  // entry of its own.
  if (*Type == type || (Base && *Base == type)) return true;
  const ClassInfo* base = BaseClass();
  return base && base->IsA(type);
}

void* ClassInfo::CastTo(const std::type_info& type, void* object) const {
  if (*Type == type) return object;
  if (!Base) return nullptr;
  // Offsets add up along the chain: 8 to the base and 16 from there to its own base move the
  // address by 24.
  object = static_cast<std::byte*>(object) + BaseOffset;
  if (*Base == type) return object;
  const ClassInfo* base = BaseClass();
  return base ? base->CastTo(type, object) : nullptr;
}

const FieldInfo* ClassInfo::FindField(std::string_view name, void*& object) const {
  name = WithoutUnderscores(name);
  for (const ClassInfo* info = this; info; info = info->BaseClass()) {
    for (const FieldInfo& field : info->Fields) {
      if (WithoutUnderscores(field.Name) == name || field.JsonName == name) return &field;
    }
    // Moves on even when nothing is found in the end, so `object` means something only together
    // with a result. Without a base the offset is 0.
    object = static_cast<std::byte*>(object) + info->BaseOffset;
  }
  return nullptr;
}

// Names are compared exactly here, unlike in FindField. A method of a derived class hides one of
// the same name in its bases, as the search starts at the bottom.
const MethodInfo* ClassInfo::FindMethod(std::string_view name, void*& object) const {
  for (const ClassInfo* info = this; info; info = info->BaseClass()) {
    for (const MethodInfo& method : info->Methods) {
      if (method.Name == name) return &method;
    }
    object = static_cast<std::byte*>(object) + info->BaseOffset;
  }
  return nullptr;
}

void ClassInfo::WalkFields(const void* object,
                           const std::function<void(const FieldInfo&, const void*)>& visit) const {
  if (const ClassInfo* base = BaseClass()) {
    base->WalkFields(static_cast<const std::byte*>(object) + BaseOffset, visit);
  }
  for (const FieldInfo& field : Fields) visit(field, field.In(object));
}

std::optional<std::int64_t> EnumInfo::Find(std::string_view name, bool anyCase) const {
  for (const auto& [member, value] : Members) {
    // The first fit in the order of Members wins, also with anyCase.
    if (member == name || (anyCase && Utf8::AreSameInAnyCase(member, name))) return value;
  }
  return std::nullopt;
}

std::string_view EnumInfo::NameOf(std::int64_t value) const {
  for (const auto& [member, number] : Members) {
    // Of several members with the same value, the first one gives the name.
    if (number == value) return member;
  }
  return {};
}

}  // namespace Quorvel
