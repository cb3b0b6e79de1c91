#pragma once

#include <string>

namespace kl::analytics::event {

// What an identifier names. The numbers are sent.
enum class IdType {
  Ruvex,
  BackendId,
  FacebookId,
  FacebookTokenForBusiness,
  AppleIdfv,
  AppleIdfa,
  AndroidId,
  GoogleAdvertisingId,
  AmazonAdvertisingId,
  ICloudKeyChain,
  GooglePlayServices,
  KelvoraId,
  CoppaRestrictedDeviceId,
  ThirdPartyDeviceIdentifier,
  ThirdPartyUserIdentifier,
  SignInWithAppleUserId,
  PlayerId
};

struct Identifier {
  IdType type{};
  std::string value;
  friend bool operator==(const Identifier&, const Identifier&) = default;
};

}  // namespace kl::analytics::event
