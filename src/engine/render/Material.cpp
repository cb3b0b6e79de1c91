#include "engine/render/Material.h"

#include "base/Files.h"
#include "base/Records.h"
#include "engine/Engine.h"

namespace Quorvel {
namespace {

std::vector<std::string>& PropertyNames() {
  static std::vector<std::string> names;
  return names;
}

// The sets of assets/styles/materials.json.
class NamedMaterials final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Draw;
  explicit NamedMaterials(Engine& engine) {
    auto json = Files::ReadJson(engine.Options().Assets / "styles/materials.json");
    if (json) {
      Sets = *std::move(json);
    } else {
      Log::Error("{}", json.error());
    }
  }
  Json Sets;
};

bool ReadProperties(Material& material, const Json& json, Reading& reading) {
  for (const JsonMember& member : json.Members()) {
    const Reading::Place place(reading, member.Key);
    const Material::Property property = Material::PropertyOf(member.Key);
    if (member.Value.IsText()) {
      Color color;
      if (!FromJson(member.Value, color, reading)) return false;
      material.SetColor(property, color);
    } else if (member.Value.IsNumber()) {
      material.SetFloat(property, static_cast<float>(member.Value.Double()));
    } else {
      glm::vec4 vector(0);
      if (!FromJson(member.Value, vector, reading)) return false;
      material.SetVector(property, vector);
    }
  }
  return true;
}

bool ReadMaterial(void* value, const Json& json, Reading& reading) {
  auto& material = *static_cast<std::shared_ptr<Material>*>(value);
  if (json.IsNull()) {
    material = nullptr;
    return true;
  }
  const Json* properties = &json;
  if (json.IsText()) properties = Engine::Current().System<NamedMaterials>().Sets.Find(json.Text());
  if (!properties || !properties->IsObject()) {
    reading.Refuse(json.IsText() ? fmt::format("there is no material \"{}\"", json.Text())
                                 : "expected a material's name or properties");
    return false;
  }
  auto made = std::make_shared<Material>();
  if (!ReadProperties(*made, *properties, reading)) return false;
  material = std::move(made);
  return true;
}

Json WriteMaterial(const void* value, const JsonRules& rules) {
  const auto& material = *static_cast<const std::shared_ptr<Material>*>(value);
  if (!material) return {};
  Json json = Json::MakeObject();
  for (const auto& [property, vector] : material->Values()) {
    json.Set(PropertyNames()[static_cast<std::size_t>(property)], ToJson(vector, rules));
  }
  return json;
}

}  // namespace

ValueType ValueTraits<std::shared_ptr<Material>>::Describe() {
  static constexpr CustomAccess access{ReadMaterial, WriteMaterial};
  ValueType type{
      .Kind = ValueKind::Custom, .Size = sizeof(std::shared_ptr<Material>), .Cpp = &typeid(Material)};
  type.Custom = &access;
  return type;
}

Material::Property Material::PropertyOf(std::string_view name) {
  auto& names = PropertyNames();
  const auto found = std::ranges::find(names, name);
  if (found != names.end()) return static_cast<Property>(found - names.begin());
  names.emplace_back(name);
  return static_cast<Property>(names.size()) - 1;
}

const Material::Property Material::MainColor = PropertyOf("_Color"),
                         Material::Saturation = PropertyOf("_Saturation"),
                         Material::Brightness = PropertyOf("_Brightness"),
                         Material::Additive = PropertyOf("_Additive"),
                         Material::PictureArea = PropertyOf("_MainTex_ST");

Material::Material()
    : values_{{MainColor, glm::vec4(1)},
              {Saturation, {1, 0, 0, 0}},
              {Brightness, {1, 0, 0, 0}},
              {Additive, glm::vec4(0)},
              {PictureArea, {1, 1, 0, 0}}} {}

const glm::vec4* Material::Find(Property property) const {
  const auto found = std::ranges::find(values_, property, &std::pair<Property, glm::vec4>::first);
  return found == values_.end() ? nullptr : &found->second;
}

glm::vec4 Material::Vector(Property property) const {
  const glm::vec4* value = Find(property);
  return value ? *value : glm::vec4(0);
}

void Material::SetVector(Property property, const glm::vec4& value) {
  if (glm::vec4* place = const_cast<glm::vec4*>(Find(property))) {
    *place = value;
  } else {
    values_.emplace_back(property, value);
  }
  if (const auto* owner = dynamic_cast<const Component*>(owner_.Get())) owner->GetEngine().MarkChanged();
}

Color Material::ColorOf(Property property) const {
  const glm::vec4 value = Vector(property);
  return {value.x, value.y, value.z, value.w};
}

void Material::SetColor(Property property, const Color& color) {
  SetVector(property, {color.R, color.G, color.B, color.A});
}

void Material::CopyFrom(const Material& other) {
  values_ = other.values_;
  SetColor(GetColor());
}

}  // namespace Quorvel
