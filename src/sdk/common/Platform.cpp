#include "sdk/common/Platform.h"

#include "sdk/common/Executor.h"
#include "sdk/common/Log.h"

ENUM(Kelvora::DeviceIdType, Unknown, AppleIdfv, AndroidId)
ENUM(Kelvora::AdvertisingIdType, Unknown, AppleIdfa, GoogleAdvertisingId, AmazonAdvertisingId)

namespace Kelvora {
namespace {

// An identifier that can't be read counts as unknown: nothing may depend on having one.
template <class Id>
Id Read(const std::function<Id()>& read, std::string_view name) {
  static const Logger log("Kelvora.CommonSdk.Platform.PlatformIdentifiersFactory");
  try {
    if (!read) return Id();
    Id id = read();
    return Id::Create(id.Type, std::move(id.Id));
  } catch (...) {
    log.Error("Failed getting the {} id: {}", name, MessageOf(std::current_exception()));
    return Id();
  }
}

}  // namespace

template <class Kind>
Quorvel::Json PlatformId<Kind>::Write(const Quorvel::JsonRules&) const {
  Quorvel::Json json = Quorvel::Json::MakeObject();
  json.Set("Type", Quorvel::NameOf(Type));
  json.Set("Id", IsKnown() ? Quorvel::Json(Id) : Quorvel::Json());
  return json;
}

template <class Kind>
bool PlatformId<Kind>::Read(const Quorvel::Json& json, Quorvel::Reading& reading) {
  if (!json.IsObject()) {
    reading.Refuse("expected an object with a Type and an Id");
    return false;
  }
  *this = Create(Quorvel::FromJson<Kind>(json["Type"]), json["Id"].Text());
  return true;
}

template struct PlatformId<DeviceIdType>;
template struct PlatformId<AdvertisingIdType>;

PlatformIdentifiers::PlatformIdentifiers(const DeviceFacts& facts)
    : facts_(facts), device_(Read(facts.ReadDeviceId, "device")) {}

const AdvertisingId& PlatformIdentifiers::Advertising() {
  if (!advertising_) advertising_ = Read(facts_.ReadAdvertisingId, "advertising");
  return *advertising_;
}

void PlatformIdentifiers::Refresh() {
  advertising_.reset();
  IdentifiersChanged.Raise();
}

}  // namespace Kelvora
