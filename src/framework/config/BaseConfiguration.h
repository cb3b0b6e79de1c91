#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "base/Event.h"
#include "base/Json.h"
#include "base/Types.h"

namespace Quorvel {

// A document that the server serves and the preference store keeps. One with errors never takes the place of
// the record that is there: it is logged with the place of its first error.
class ConfigurationDocument {
 public:
  virtual ~ConfigurationDocument() = default;
  ConfigurationDocument(const ConfigurationDocument&) = delete;

  // The name of the document's class, which is also its key in the preference store.
  std::string_view ConfigurationPrefsKey() const { return prefsKey_; }
  bool CanLoadFromPrefs() const;
  virtual void SaveToPrefs();
  virtual void LoadFromPrefs();

  // What the server served, null for nothing. What is refused leaves the stored copy as it was served: the
  // record has changed since, as the player's level sets the gold of packs.
  void UpdateContent(const Json& content);
  bool LoadFromJson(const Json& content);
  bool LoadFromJson(std::string_view text);

  Event<ConfigurationDocument&> ConfigurationChanged;
  void FireConfigurationChanged() { ConfigurationChanged.Raise(*this); }

 protected:
  explicit ConfigurationDocument(std::string_view prefsKey) : prefsKey_(prefsKey) {}
  virtual void OnLoaded() {}  // a new record has taken the place of the old one
  // Why the game couldn't go on with a new document that can be read; "" for no reason.
  virtual std::string FindFault(const Json& /*content*/) const { return ""; }
  virtual void Clear() = 0;
  virtual bool HasRecord() const = 0;
  virtual Json WriteRecord() const = 0;
  virtual bool ReadRecord(const Json& content, std::string& problem) = 0;
  void LogLoadError(std::string_view reason) const;

  static bool ReadWhole(const ValueType& type, void* record, const Json& content, std::string& problem);
  // Zeros too: left out, they would come back as the defaults of the code.
  static Json WriteWhole(const ValueType& type, const void* record);

 private:
  std::string_view prefsKey_;
};

template <class T>
class BaseConfiguration : public ConfigurationDocument {
 public:
  // None until a load succeeds. Whoever keeps a piece of it keeps this pointer: the next answer of the server
  // makes a new record.
  const std::shared_ptr<T>& Configuration() const { return configuration_; }

 protected:
  using ConfigurationDocument::ConfigurationDocument;
  void Clear() override { configuration_.reset(); }
  bool HasRecord() const override { return configuration_ != nullptr; }
  Json WriteRecord() const override { return WriteWhole(ValueTypeOf<T>(), configuration_.get()); }
  bool ReadRecord(const Json& content, std::string& problem) override {
    auto record = std::make_shared<T>();
    if (!ReadWhole(ValueTypeOf<T>(), record.get(), content, problem)) return false;
    configuration_ = std::move(record);
    return true;
  }

 private:
  std::shared_ptr<T> configuration_;
};

}  // namespace Quorvel
