#pragma once

#include <string>
#include <vector>

namespace Quorvel {

// What a feature keeps in the remote asset system: one address that labels its bundles, the assets to load,
// and further bundles. Addresses are lower-case. Two references with the same address are the same.
class BaseAddressable {
 public:
  BaseAddressable(std::string_view address, bool isStreamingAssetsAddress);
  virtual ~BaseAddressable() = default;

  virtual std::string Address() const { return baseAddress_; }
  virtual std::vector<std::string> AssetAddresses() const { return {}; }
  virtual std::vector<std::string> AdditionalAddresses() const { return {}; }
  virtual void OnAssetsReleased() {}
  // It ships with the program and needs no download.
  bool IsStreamingAssetsAddress() const { return isStreamingAssetsAddress_; }

  friend bool operator==(const BaseAddressable& a, const BaseAddressable& b) {
    return a.Address() == b.Address();
  }

 protected:
  const std::string& BaseAddress() const { return baseAddress_; }
  std::string AddAddress(std::string_view path) const;  // below the base address

 private:
  std::string baseAddress_;
  bool isStreamingAssetsAddress_;
};
using AddressableRef = std::shared_ptr<BaseAddressable>;
using AddressableRefs = std::vector<AddressableRef>;

// Each address once, in the order of its first reference; nones are left out.
AddressableRefs WithoutDoubles(const AddressableRefs& references);

// Names assets that must stay, whenever the asset service makes room.
class IAddressesRegister {
 public:
  virtual ~IAddressesRegister() = default;
  virtual std::set<std::string> GetDynamicAddressesToStay() = 0;
};

}  // namespace Quorvel
