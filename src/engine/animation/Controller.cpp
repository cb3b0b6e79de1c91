/*
 * Turns the Json files below the clips folder into controllers and keeps them by name. Load looks
 * into controllers_ first and otherwise goes through ReadFile, Merge and ControllerReader; Read
 * enters at Merge with a document made by code and keeps nothing. Problems gather in one list on
 * the way, which is logged at the end or left to the caller. A component's field gets to Load
 * through the access functions in Describe.
 */
#include "engine/animation/Controller.h"

#include "base/Files.h"
#include "base/Log.h"
#include "base/Records.h"
#include "engine/animation/ControllerReader.h"

namespace Quorvel {
namespace {

constexpr int maxUseDepth = 8;

// { "Show": "Show", "Hide": "Hide" } may be written as ["Show", "Hide"].
Json ChangesAsObject(const Json& changes) {
  // As an object the changes can be merged one by one in Merge, where a list would replace the
  // older one whole.
  if (!changes.IsList()) return changes;
  Json object = Json::MakeObject();
  for (const Json& name : changes.Items()) object.Set(name.Text(), name);
  return object;
}

std::filesystem::path FolderOf(const Engine& engine) { return engine.Options().Assets / "clips"; }

}  // namespace

std::uint32_t HashName(std::string_view name) {
  std::uint32_t hash = 2166136261u;
  // The FNV-1a hash. The cast matters because char is signed on some platforms only, and bytes
  // above 127 would give other numbers there.
  for (const char c : name) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
  return hash;
}

int ClipLayer::Find(std::string_view state) const {
  const auto found = std::ranges::find(States, state, &ClipState::Name);
  return found == States.end() ? -1 : static_cast<int>(found - States.begin());
}

std::optional<Json> ControllerSystem::ReadFile(const std::string& name, std::vector<std::string>& problems) {
  auto json = Files::ReadJson(FolderOf(engine_) / (name + ".json"));
  if (!json) {
    problems.push_back(fmt::format("clips/{}: {}", name, json.error()));
    return std::nullopt;
  }
  return std::move(*json);
}

Json ControllerSystem::Merge(const std::string& name, const Json& document,
                             std::vector<std::string>& problems, int depth) {
  Json merged = Json::MakeObject();
  const auto apply = [&](const Json& over) {
    for (const JsonMember& member : over.Members()) {
      if (member.Key == "use") continue;
      const Json value = member.Key == "go" ? ChangesAsObject(member.Value) : member.Value;
      Json* old = merged.Find(member.Key);
      // Objects are merged one level deep: if the base has states A and B and the document only A,
      // B stays and A is replaced whole, not mixed.
      if (old && old->IsObject() && value.IsObject()) {
        for (const JsonMember& part : value.Members()) old->Set(part.Key, part.Value);
      } else {
        merged.Set(member.Key, value);
      }
    }
  };
  if (const Json& used = document["use"]; !used.IsNull()) {
    // Ends a circle of files that use each other. Up to eight are followed below the document; a
    // "use" in the eighth is reported.
    if (depth == maxUseDepth) {
      problems.push_back(fmt::format("clips/{}: uses itself", name));
    } else if (const auto base = ReadFile(used.Text(), problems)) {
      apply(Merge(used.Text(), *base, problems, depth + 1));
    }
  }
  // Comes last, so that the document wins over its base. If the base could not be read, the
  // document stands alone.
  apply(document);
  return merged;
}

ControllerRef ControllerSystem::Read(const std::string& name, const Json& document,
                                     std::vector<std::string>* problems) {
  std::vector<std::string> own;
  std::vector<std::string>& found = problems ? *problems : own;
  ControllerRef made = ControllerReader(name, found).Read(Merge(name, document, found, 0));
  // `own` stays empty when the caller passed a list, so nothing is logged twice.
  for (const std::string& problem : own) Log::Error("{}", problem);
  return made;
}

ControllerRef ControllerSystem::Load(const std::string& name) {
  const auto known = controllers_.find(name);
  if (known != controllers_.end()) return known->second;
  std::vector<std::string> problems;
  const auto document = ReadFile(name, problems);
  ControllerRef made = document ? Read(name, *document, &problems) : nullptr;
  for (const std::string& problem : problems) Log::Error("{}", problem);
  // A failed load is kept as well: the missing file is reported once, and later calls return null
  // without reading it again.
  return controllers_[name] = made;
}

std::vector<std::string> ControllerSystem::AllNames() const {
  std::vector<std::string> names;
  std::error_code error;
  // With the error code a missing folder gives no names instead of an exception.
  for (const auto& file : std::filesystem::recursive_directory_iterator(FolderOf(engine_), error)) {
    if (file.path().extension() != ".json") continue;
    names.push_back(std::filesystem::relative(file.path(), FolderOf(engine_)).replace_extension().string());
  }
  // Directories are listed in no fixed order.
  std::ranges::sort(names);
  return names;
}

ValueType ValueTraits<ControllerRef>::Describe() {
  // Static, because the returned type keeps its address beyond this call.
  static constexpr CustomAccess access{
      [](void* value, const Json& json, Reading& reading) {
        ControllerRef& controller = *static_cast<ControllerRef*>(value);
        controller = json.IsNull() ? nullptr : Engine::Current().System<ControllerSystem>().Load(json.Text());
        // The field is left null and the refusal recorded. A Json null is a valid way to say none.
        if (!controller && !json.IsNull()) {
          reading.Refuse(fmt::format("clips/{} is missing or damaged", json.Text()));
        }
        return true;
      },
      [](const void* value, const JsonRules&) {
        const ControllerRef& controller = *static_cast<const ControllerRef*>(value);
        return controller ? Json(controller->Name) : Json();
      }};
  ValueType type{.Kind = ValueKind::Custom, .Size = sizeof(ControllerRef), .Cpp = &typeid(Controller)};
  type.Custom = &access;
  return type;
}

}  // namespace Quorvel
