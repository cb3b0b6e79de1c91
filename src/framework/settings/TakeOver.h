#pragma once

#include "base/Json.h"
#include "framework/settings/Setting.h"

// What older versions kept elsewhere. Whoever never had it there has nothing to take over, and a copy from
// the server may just have brought the rest.
namespace Quorvel {

void TakeOver(auto& now, const auto& older) {
  if (older.IsModified()) now.SetValue(older.Value());
}

// A node with everything below it.
inline void TakeOverAll(Setting<>& now, const Setting<>& older) {
  if (!older.IsModified()) return;
  const Json entries = older.GetJsonData();
  now.SetFromJsonData(&entries);
}

}  // namespace Quorvel
