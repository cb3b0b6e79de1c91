#pragma once

#include "base/Color.h"
#include "base/Handle.h"
#include "base/OrderedMap.h"
#include "engine/scene/EngineObject.h"

namespace Quorvel {

// How a renderer colours its picture, as properties by name. Each renderer has a material of its own. These
// properties act on the picture, others are kept for whoever asks for them:
//   _Color        multiplies the picture
//   _Saturation   0 is grey, 1 as painted, up to 3
//   _Brightness   0 is black, 1 as painted, up to 3
//   _Additive     above 0 the picture adds light to what lies below
//   _MainTex_ST   scale (x, y) and offset (z, w) of the part of the picture that is shown
// In documents { "_Color": "gold/80", "_Saturation": 0 }, or the name of a set of
// assets/styles/materials.json.
class Material {
 public:
  using Property = int;  // a name's number, the same everywhere
  static Property PropertyOf(std::string_view name);
  static const Property MainColor, Saturation, Brightness, Additive, PictureArea;

  Material();

  bool Has(Property property) const { return Find(property) != nullptr; }
  bool Has(std::string_view name) const { return Has(PropertyOf(name)); }
  // Missing ones read as 0 and are made by writing.
  glm::vec4 Vector(Property property) const;
  void SetVector(Property property, const glm::vec4& value);
  float Float(Property property) const { return Vector(property).x; }
  void SetFloat(Property property, float value) { SetVector(property, glm::vec4(value, 0, 0, 0)); }
  int Int(Property property) const { return static_cast<int>(Float(property)); }
  void SetInt(Property property, int value) { SetFloat(property, static_cast<float>(value)); }
  Color ColorOf(Property property) const;
  void SetColor(Property property, const Color& color);
  Color GetColor() const { return ColorOf(MainColor); }
  void SetColor(const Color& color) { SetColor(MainColor, color); }

  // Whose picture changes with it.
  void SetOwner(EngineObject* owner) { owner_ = owner; }
  void CopyFrom(const Material& other);  // all properties
  const std::vector<std::pair<Property, glm::vec4>>& Values() const { return values_; }

 private:
  const glm::vec4* Find(Property property) const;
  std::vector<std::pair<Property, glm::vec4>> values_;
  Handle<EngineObject> owner_;
};

template <>
struct ValueTraits<std::shared_ptr<Material>> {
  static ValueType Describe();
};

}  // namespace Quorvel
