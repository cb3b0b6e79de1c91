#include "engine/template/Template.h"

#include "base/Contains.h"
#include "base/Files.h"
#include "engine/template/DataReader.h"
#include "engine/template/TemplateBuilder.h"
#include "engine/template/TemplateReader.h"

namespace Quorvel {
namespace {

// Paths name files inside a folder, never outside of it.
bool IsSafePath(std::string_view path) {
  return !path.empty() && !path.starts_with('/') && path.find("..") == std::string_view::npos;
}

}  // namespace

const ClassInfo& DataAsset::StaticClass() {
  static const ClassInfo& info = [] -> const ClassInfo& {
    ClassInfo abstract;
    abstract.Name = "DataAsset";
    abstract.Type = &typeid(DataAsset);
    return Types::Enter(std::move(abstract));
  }();
  return info;
}

SceneObject& Template::Instantiate(SceneObject* parent, bool inactive) const {
  Engine& engine = Engine::Current();
  const std::string outer = std::exchange(engine.Making, fmt::format(" (template {})", path_));
  TemplateBuilder builder(engine);
  SceneObject& made = builder.Build(root_, parent);
  if (!std::exchange(hasReported_, true)) {
    for (const std::string& problem : builder.Problems()) Log::Error("template {}", problem);
  }
  if (root_.Active && !inactive) made.SetActive(true);
  engine.Making = outer;
  return made;
}

bool TemplateSystem::Exists(const std::string& path) const {
  return IsSafePath(path) &&
         std::filesystem::exists(engine_.Options().Assets / "templates" / (path + ".json"));
}

TemplateRef TemplateSystem::Load(const std::string& path) {
  if (const auto known = templates_.find(path); known != templates_.end()) return known->second;
  if (Contains(loading_, path)) {
    Log::Error("template {} uses itself, through {}", path, fmt::join(loading_, ", "));
    return nullptr;
  }
  loading_.push_back(path);
  TemplateRef made;
  const auto document = IsSafePath(path)
                            ? Files::ReadJson(engine_.Options().Assets / "templates" / (path + ".json"))
                            : std::unexpected(std::string("no path inside the folder"));
  if (document) {
    TemplateReader reader(*this, path);
    made = std::make_shared<Template>(path, reader.Read(*document));
    for (const std::string& problem : reader.Problems()) Log::Error("template {}: {}", path, problem);
  } else {
    Log::Error("template {}: {}", path, document.error());
  }
  loading_.pop_back();
  templates_[path] = made;
  return made;
}

std::shared_ptr<DataAsset> ReadDataAsset(const std::string& name, const Json& document) {
  const ClassInfo* type = Types::FindClass(document["class"].Text(), typeid(DataAsset));
  if (!type || !type->Create) {
    Log::Error("data {}: there is no data class \"{}\"", name, document["class"].Text());
    return nullptr;
  }
  std::shared_ptr<DataAsset> asset(static_cast<DataAsset*>(type->CastTo(typeid(DataAsset), type->Create())));
  const JsonRules rules{.EnumsAsNames = true, .UnknownMembersAreProblems = true};
  Reading reading(rules);
  ReadRecord(*type, asset->Self(), document["set"], reading);
  for (const std::string& problem : reading.Problems) Log::Error("data {}: {}", name, problem);
  asset->OnLoaded();
  return asset;
}

std::shared_ptr<DataAsset> TemplateSystem::LoadData(const std::string& path) {
  if (const auto known = data_.find(path); known != data_.end()) return known->second;
  std::shared_ptr<DataAsset>& made = data_[path];  // none from here on, also for a file that refers to itself
  const auto document = IsSafePath(path)
                            ? Files::ReadJson(engine_.Options().Assets / "data" / (path + ".json"))
                            : std::unexpected(std::string("no path inside the folder"));
  if (!document) {
    Log::Error("data {}: {}", path, document.error());
    return made;
  }
  return data_[path] = ReadDataAsset(path, *document);
}

std::vector<std::string> TemplateSystem::AllPaths() const {
  std::vector<std::string> paths;
  const std::filesystem::path folder = engine_.Options().Assets / "templates";
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    if (entry.path().extension() != ".json") continue;
    paths.push_back(entry.path().lexically_relative(folder).replace_extension().string());
  }
  std::ranges::sort(paths);
  return paths;
}

std::string TemplateSystem::PathOf(std::string_view name) {
  if (pathsByName_.empty()) {
    for (const std::string& path : AllPaths()) pathsByName_.emplace(path.substr(path.rfind('/') + 1), path);
  }
  const auto found = pathsByName_.find(name);
  return found == pathsByName_.end() ? "" : found->second;
}

SceneObject* Instantiate(const std::string& templatePath, SceneObject* parent) {
  const TemplateRef found = Engine::Current().System<TemplateSystem>().Load(templatePath);
  return found ? &found->Instantiate(parent) : nullptr;
}

std::shared_ptr<DataAsset> ReadDataReference(const Json& json, Reading&) {
  return json.IsText() ? Engine::Current().System<TemplateSystem>().LoadData(json.Text()) : nullptr;
}

ValueType ValueTraits<TemplateRef>::Describe() {
  static constexpr CustomAccess access{
      [](void* value, const Json& json, Reading& reading) {
        TemplateRef& reference = *static_cast<TemplateRef*>(value);
        reference = json.IsText() ? Engine::Current().System<TemplateSystem>().Load(json.Text()) : nullptr;
        if (!reference && !json.IsNull())
          reading.Refuse(fmt::format("there is no template \"{}\"", json.Text()));
        return true;
      },
      [](const void* value, const JsonRules&) {
        const TemplateRef& reference = *static_cast<const TemplateRef*>(value);
        return reference ? Json(reference->Path()) : Json();
      }};
  ValueType type{.Kind = ValueKind::Custom, .Cpp = &typeid(Template)};
  type.Custom = &access;
  return type;
}

[[maybe_unused]] static const ClassInfo& dataAssetEntry = DataAsset::StaticClass();

}  // namespace Quorvel
