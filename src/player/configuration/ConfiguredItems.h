#pragma once

#include "base/Records.h"
#include "framework/config/GameConfiguration.h"
#include "player/configuration/QuorvelConfigurable.h"

namespace Quorvel {

// Whether an entry of a list of configured items could be read whole. Of any other its id is logged.
[[nodiscard]] bool ReadConfiguredItem(const ValueType& type, void* item, const Json& entry);

// The item, or none where it can't be read, or has no sound times.
template <class T>
std::shared_ptr<const T> ReadConfiguredItem(const Json& entry) {
  const auto item = std::make_shared<T>();
  return ReadConfiguredItem(ValueTypeOf<T>(), item.get(), entry) && HasSoundTimes(*item) ? item : nullptr;
}

// A list of the configuration as shared items, in its order: a flow may hold one while the list is replaced.
//
//   for (const auto& offer : ConfiguredItems<Offer>(*Lookups::Configuration(), &GameConfigData::offers))
//
// It is read once, and lasts until the configuration is loaded or prepared anew. An entry that can't be read
// is logged and left out: half an offer may cost nothing or never end.
template <class T>
const std::vector<std::shared_ptr<const T>>& ConfiguredItems(const GameConfigurationWrapper& configuration,
                                                             Json GameConfigData::* section) {
  using List = std::vector<std::shared_ptr<const T>>;
  std::shared_ptr<const void>& list = configuration.SectionRecord(typeid(List));
  if (!list) {
    const auto made = std::make_shared<List>();
    for (const Json& entry : (configuration.*section).Items()) {
      if (auto item = ReadConfiguredItem<T>(entry)) made->push_back(std::move(item));
    }
    list = made;
  }
  return *static_cast<const List*>(list.get());
}

}  // namespace Quorvel
