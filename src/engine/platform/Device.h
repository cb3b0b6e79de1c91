#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "engine/Engine.h"
#include "engine/platform/PreferenceFile.h"

namespace Quorvel {

enum class Reachability { None, CarrierData, LocalNetwork };

// What the game knows about the machine it runs on, and what it may ask of it. Begins as a device of its own
// that keeps nothing and opens nothing, as tests want it; the program connects the real one.
class Device final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Input;
  explicit Device(Engine&) {}

  struct Facts {
    std::string Model = "Test";
    std::string Family = "Desktop";  // "Handheld" for phones and tablets
    std::string OperatingSystem = "Test OS";
    std::string Language = "English";  // in English, as language lists name it
    std::string Locale = "en-US";
    std::string Identifier;  // by which the system lets the maker know this device; "" when it doesn't
    int ProcessorCount = 1;
    int MemoryMegabytes = 1024;
  };
  // How the requests below reach the system.
  struct Actions {
    std::function<bool(const std::string& address)> OpenAddress;
    std::function<void(const std::string& text)> SetClipboard;
    std::function<std::string()> Clipboard;
    std::function<void(bool stayAwake)> KeepAwake;
    std::function<void(bool shown)> ShowKeyboard;
    std::function<Reachability()> Reach;
  };

  const Facts& GetFacts() const { return facts_; }
  void SetFacts(Facts facts) { facts_ = std::move(facts); }
  void Connect(Actions actions) { actions_ = std::move(actions); }

  // The folder for files that last, and the one that the system may empty. "" when nothing is to be kept.
  // Setting them opens the preferences that lie there.
  const std::filesystem::path& DataFolder() const { return data_; }
  const std::filesystem::path& CacheFolder() const { return cache_; }
  void SetFolders(std::filesystem::path data, std::filesystem::path cache);
  PreferenceFile& Prefs() { return preferences_; }

  // In the system's browser or mail program. Refuses everything but whole http, https and mailto addresses,
  // so that a text from outside never starts a program or opens a file.
  bool OpenAddress(const std::string& address);
  static bool IsOpenable(std::string_view address);

  std::string Clipboard() const { return actions_.Clipboard ? actions_.Clipboard() : clipboard_; }
  void SetClipboard(const std::string& text);
  // While the game has the focus; else the screen sleeps when the system wants it to.
  void KeepAwake(bool stayAwake);
  void SetFocus(bool hasFocus);
  void ShowKeyboard(bool shown);  // on devices without one of their own
  Reachability Reach() const { return actions_.Reach ? actions_.Reach() : Reachability::LocalNetwork; }

  Event<> OnLowMemory;  // drop what can be loaded again

 private:
  Facts facts_;
  Actions actions_;
  std::filesystem::path data_, cache_;
  PreferenceFile preferences_;
  std::string clipboard_;
  bool staysAwake_ = true, hasFocus_ = true;  // as the system has it when the window opens
};

}  // namespace Quorvel
