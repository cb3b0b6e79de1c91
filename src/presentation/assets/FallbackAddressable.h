#pragma once

#include <typeindex>

#include "engine/template/Template.h"
#include "presentation/assets/BaseAddressable.h"

namespace Quorvel {

// A data asset that ships with the program and is replaced by a downloaded copy once there is one.
class FallbackAddressable : public BaseAddressable {
 public:
  static constexpr std::string_view BasePath = "Fallbacks";
  FallbackAddressable(std::string_view address, std::string_view name, std::string_view extension);

  const std::string& AddressableAddress() const { return addressableAddress_; }  // of the downloaded copy
  const std::string& ResourcesPath() const { return resourcesPath_; }            // of the built-in copy
  const std::shared_ptr<DataAsset>& RawAsset() const { return rawAsset_; }
  void SetRawAsset(std::shared_ptr<DataAsset> asset) { rawAsset_ = std::move(asset); }

  // One of each class that FallbackAddressable<T>::Enter made known.
  static std::vector<std::pair<std::type_index, std::unique_ptr<FallbackAddressable>>> MakeAll();

 protected:
  using Make = std::unique_ptr<FallbackAddressable> (*)();
  static bool EnterClass(std::type_index type, Make make);

 private:
  std::string addressableAddress_, resourcesPath_;
  std::shared_ptr<DataAsset> rawAsset_;
};

template <class T>
class FallbackAddressableOf : public FallbackAddressable {
 public:
  using AssetType = T;
  using FallbackAddressable::FallbackAddressable;
  std::shared_ptr<const T> Asset() const { return std::dynamic_pointer_cast<const T>(RawAsset()); }

  // Once for each class, at namespace scope of its .cpp.
  template <class C>
  static bool Enter() {
    return EnterClass(typeid(C),
                      []() -> std::unique_ptr<FallbackAddressable> { return std::make_unique<C>(); });
  }
};

}  // namespace Quorvel
