#include <cmath>

#include "base/Text.h"
#include "base/Utf8.h"
#include "core/extension/JsonExtension.h"
#include "framework/settings/Setting.h"

// Leaves, and how values of one type become another's.
namespace Quorvel {
namespace {

template <class T>
bool AreEqual(const T& a, const T& b) {
  if constexpr (std::is_floating_point_v<T>) {
    return a == b || (std::isnan(a) && std::isnan(b));
  } else {
    return a == b;
  }
}

std::string TextOf(const Json& scalar) {
  if (scalar.IsText()) return scalar.Text();
  if (scalar.IsBool()) return scalar.Bool() ? "True" : "False";
  return scalar.IsInt() ? fmt::format("{}", scalar.Int()) : fmt::format("{}", scalar.Double());
}

template <class T>
std::optional<T> Convert(const Json& scalar) {
  if constexpr (std::is_same_v<T, std::string>) {
    return TextOf(scalar);
  } else if constexpr (std::is_same_v<T, bool>) {
    if (scalar.IsBool()) return scalar.Bool();
    if (scalar.IsNumber()) return scalar.Double() != 0;
    if (Utf8::AreSameInAnyCase(scalar.Text(), "true")) return true;
    if (Utf8::AreSameInAnyCase(scalar.Text(), "false")) return false;
    return std::nullopt;
  } else if constexpr (std::is_integral_v<T>) {
    if (scalar.IsText()) return ToNumber<T>(scalar.Text());
    if (scalar.IsBool()) return scalar.Bool();
    if (scalar.IsInt())
      return std::in_range<T>(scalar.Int()) ? std::optional(static_cast<T>(scalar.Int())) : std::nullopt;
    const double rounded = std::nearbyint(scalar.Double());  // ties go to the even number
    // The limits are powers of two, which doubles hold exactly.
    const double end = std::ldexp(1.0, std::numeric_limits<T>::digits);
    return rounded >= -end && rounded < end ? std::optional(static_cast<T>(rounded)) : std::nullopt;
  } else {
    const auto value = scalar.IsText()   ? ToNumber<T>(scalar.Text())
                       : scalar.IsBool() ? std::optional<T>(scalar.Bool() ? T(1) : T(0))
                                         : std::optional(static_cast<T>(scalar.Double()));
    return value && std::isfinite(*value) ? value : std::nullopt;  // JSON has no other numbers
  }
}

}  // namespace

template <class T>
void Setting<T>::SetValue(T value) {
  if (AreEqual(value, value_)) return;
  value_ = std::move(value);
  OnChanged(*this);
}

template <class T>
bool Setting<T>::SetValue(const Json& scalar) {
  const auto held = Extension::GetValueObject(scalar);
  std::optional<T> value = held ? Convert<T>(*held) : std::nullopt;
  if (!value) {
    LogUnusable(held ? "\"" + TextOf(*held).substr(0, 100) + "\" doesn't fit" : held.error());
    return false;
  }
  SetValue(*std::move(value));
  return true;
}

template <class T>
std::string Setting<T>::ValueString() const {
  return TextOf(value_);
}

template <class T>
void Setting<T>::LoadFromDictionary(const Preferences& dict) {
  Setting<>::LoadFromDictionary(dict);
  if (const std::string* text = dict.Find(StringIdentifier())) SetValue(Json(*text));
}

template <class T>
void Setting<T>::SaveToDictionary(Preferences& dict) const {
  Setting<>::SaveToDictionary(dict);
  dict[StringIdentifier()] = ValueString();
}

template <class T>
void Setting<T>::Reset() {
  SetValue(defaultValue_);
  Setting<>::Reset();
}

template <class T>
Json Setting<T>::GetJsonData() const {
  if constexpr (std::is_floating_point_v<T>) {
    if (!std::isfinite(value_)) return defaultValue_;  // JSON would write null
  }
  return value_;
}

template <class T>
void Setting<T>::SetFromJsonData(const Json* data) {
  if (data) {
    SetValue(*data);
  } else {
    Reset();
  }
}

template <class T>
bool Setting<T>::IsModified() const {
  return !AreEqual(value_, defaultValue_) || Setting<>::IsModified();
}
template <class T>
bool Setting<T>::IsModifiedLocally() const {
  return !AreEqual(value_, defaultValue_) || Setting<>::IsModifiedLocally();
}

template class Setting<bool>;
template class Setting<std::int32_t>;
template class Setting<std::int64_t>;
template class Setting<float>;
template class Setting<double>;
template class Setting<std::string>;

}  // namespace Quorvel
