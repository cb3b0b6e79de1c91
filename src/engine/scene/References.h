#pragma once

#include "base/Types.h"
#include "engine/scene/EngineObject.h"

// Handle fields are bound by templates: to a scene object or to a component of the wanted class on it.
namespace Quorvel {

// The object itself, then, for a scene object, its components.
std::vector<EngineObject*> WithComponents(EngineObject* object);

template <class T>
struct ValueTraits<Handle<T>> {
  static ValueType Describe() {
    static constexpr ReferenceAccess access{
        [](void* handle, void* engineObject) {
          for (EngineObject* candidate : WithComponents(static_cast<EngineObject*>(engineObject))) {
            if (T* wanted = dynamic_cast<T*>(candidate)) {
              *static_cast<Handle<T>*>(handle) = wanted;
              return true;
            }
          }
          return false;
        },
        [](const void* handle) -> void* {
          return static_cast<EngineObject*>(static_cast<const Handle<T>*>(handle)->Get());
        }};
    ValueType type{.Kind = ValueKind::Reference, .Size = sizeof(Handle<T>), .Cpp = &typeid(T)};
    type.Reference = &access;
    return type;
  }
};

}  // namespace Quorvel
