#pragma once

#include "sdk/common/more/ReentranceProtect.h"
#include "sdk/common/Settings.h"

namespace Kelvora {

// A document's members without those that are null, at any depth.
Quorvel::Json WithoutNulls(Quorvel::Json json);

// The prefs of one library, for a tool that changes them. The documents of a running program are read only,
// so what DoSave doesn't write somewhere is lost with the Load at the end of each Save.
//
//   SdkPrefs<AuthPrefs> auth(facts, "auth", {.DoSave = [&](auto& prefs) { Keep(ResourceOf(prefs)); }});
//   auth.Values.MaxAttempts = 3;
//   auth.Save();
template <class T>
class SdkPrefs {
 public:
  struct Steps {
    std::function<void(T&)> SetDefaults;  // those that the record can't know by itself
    std::function<void(const T&)> DoSave;
  };

  SdkPrefs(DeviceFacts facts, std::string key, Steps steps = Steps())
      : facts_(std::move(facts)), key_(std::move(key)), steps_(std::move(steps)) {
    Load();
  }

  T Values;
  Quorvel::Event<> PreSave, PostSave;  // around each Save, also one that is refused or fails

  // The defaults, then the document over them.
  void Load() {
    Values = T();
    if (steps_.SetDefaults) steps_.SetDefaults(Values);
    LoadPrefs(facts_, key_, [this](const Quorvel::Json& json, Quorvel::Reading& reading) {
      Quorvel::FromJson(json, Values, reading);
    });
  }
  // DoSave, then Load; neither inside another Save, nor when the record has a Validate that says no.
  void Save() {
    PreSave.Raise();
    try {
      inSave_.Execute([this] {
        if constexpr (requires { Values.Validate(); }) {
          if (!Values.Validate()) return;
        }
        if (steps_.DoSave) steps_.DoSave(Values);
        Load();
      });
    } catch (...) {
      PostSave.Raise();
      throw;
    }
    PostSave.Raise();
  }
  bool HasResources() const { return !Quorvel::ToJson(Values).Members().empty(); }

 private:
  const DeviceFacts facts_;
  const std::string key_;
  const Steps steps_;
  ReentranceProtect inSave_;
};

// Prefs as a document "kl-settings/<key>": the fields that their RECORD lists, with enumerations by name.
template <class T>
Quorvel::Json ResourceOf(const T& prefs) {
  return WithoutNulls(Quorvel::ToJson(prefs, {.EnumsAsNames = true}));
}

}  // namespace Kelvora
