/*
 * Lets a field be a shared pointer to a constant data asset, filled from a reference in JSON. The
 * reading goes through ReadDataReference and a cast to the wanted class. DATA_ASSET describes an
 * asset class once, in a static local of StaticClass, and a static reference calls that during
 * static initialisation, so the class is entered without anyone asking for it.
 */
#pragma once

// Include Template.h instead.

namespace Quorvel {

std::shared_ptr<DataAsset> ReadDataReference(const Json& json, Reading& reading);

template <class T>
  requires std::is_base_of_v<DataAsset, T>
ValueType ValueTraits<std::shared_ptr<const T>>::Describe() {
  // Static because the returned ValueType keeps a pointer to it, which must stay good after this
  // function returns.
  static constexpr CustomAccess access{
      [](void* value, const Json& json, Reading& reading) {
        // An asset of another class than T turns into null here, and so gets the same problem as
        // one that was not found.
        auto data = std::dynamic_pointer_cast<const T>(ReadDataReference(json, reading));
        if (!data && !json.IsNull()) reading.Refuse(fmt::format("\"{}\" is no such data asset", json.Text()));
        *static_cast<std::shared_ptr<const T>*>(value) = std::move(data);
        // True even after a refusal: the field has been set, to null, and the problem is noted in
        // reading.
        return true;
      },
      [](const void*, const JsonRules&) { return Json(); }};
  ValueType type{.Kind = ValueKind::Custom, .Cpp = &typeid(T)};
  type.Custom = &access;
  return type;
}

}  // namespace Quorvel

// DATA_ASSET(Type, FIELDS(...)), in the namespace of the type, with COMPONENT_BODY(Type) in the class.
#define DATA_ASSET(Type, ...)                                                                  \
  const ::Quorvel::ClassInfo& Type::StaticClass() {                                            \
    using namespace ::Quorvel;                                                                 \
    using Self [[maybe_unused]] = Type;                                                        \
    static const ::Quorvel::ClassInfo& info = [] -> const ::Quorvel::ClassInfo& {              \
      ::Quorvel::ClassInfo made = ::Quorvel::DescribeClass<Type, ::Quorvel::DataAsset>(#Type); \
      const auto enter = [&](auto... lists) { (lists.AddTo(made), ...); };                     \
      enter(__VA_ARGS__);                                                                      \
      return ::Quorvel::Types::Enter(std::move(made));                                         \
    }();                                                                                       \
    return info;                                                                               \
  }                                                                                            \
  [[maybe_unused]] static const ::Quorvel::ClassInfo& QV_JOIN(entry, __COUNTER__) = Type::StaticClass();
