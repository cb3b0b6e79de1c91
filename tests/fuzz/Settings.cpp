#include "framework/settings/JsonSetting.h"
#include "framework/settings/SettingCollections.h"
#include "tests/fuzz/Fuzz.h"

using namespace Quorvel;
using namespace Quorvel::Fuzz;

namespace {

struct Entry : IndexedSetting {
  using IndexedSetting::IndexedSetting;
  Setting<int> a{this, Sync::Yes, "a", 3};
  Setting<double> b{this, Sync::No, "b"};
  SettingsDict<Setting<float>> c{this, Sync::Yes, "c"};
};
struct Tree : Setting<> {
  Setting<bool> a{this, Sync::Yes, "a"};
  Setting<std::int64_t> b{this, Sync::Yes, "b", -1};
  Setting<std::string> c{this, Sync::No, "c"};
  JsonSetting<std::vector<int>> d{this, Sync::Yes, "d"};
  SettingsDict<Entry> e{this, Sync::Yes, "e"};
  SettingsList<Entry> f{this, Sync::Yes, "f"};
  RawSetting g{this, Sync::Yes, "g"};
};

}  // namespace

FUZZ(settings, IsJson::Yes) {
  const auto data = Json::Parse(text);
  if (!data) return;
  Tree tree, again;
  tree.SetFromJsonData(&*data);
  tree.SetFromJsonDataLocally(&*data);
  tree.d.ParsedValue();
  const Json saved = tree.GetJsonDataLocally();
  again.SetFromJsonDataLocally(&saved);
  Check(again.GetJsonDataLocally().Write() == saved.Write(), "a saved tree comes back differently");
}
