#include "engine/render/Material.h"

#include "engine/Engine.h"

namespace Quorvel {
namespace {

std::vector<std::string>& PropertyNames() {
  static std::vector<std::string> names;
  return names;
}

}  // namespace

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
