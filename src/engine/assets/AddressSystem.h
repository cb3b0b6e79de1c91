#pragma once

#include <map>
#include <set>

#include "engine/assets/AssetOperation.h"
#include "engine/render/SpriteLibrary.h"
#include "engine/template/Template.h"

namespace Quorvel {

// What a catalogue says about one address.
struct AddressedAsset {
  enum class Kind { Sprite, Atlas, Texture, Sound, Template, Data };
  std::string Address;
  Kind What = Kind::Sprite;
  std::string Source;  // the picture, folder of pictures, picture or its file, sound, template or data table
  std::int64_t Size = 0;            // bytes to download
  std::vector<std::string> Labels;  // further keys, which several assets may share
};

// Content that the game names by address, in whatever case, and loads while it runs. Catalogues below
// assets/addresses say what there is; the content itself lies in this program's packed files, so a download
// only takes note of itself. Every operation ends on a later frame, at the earliest the next one.
class AddressSystem final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Input;
  explicit AddressSystem(Engine& engine) : engine_(engine) {}

  // Reads the catalogues. Until it has succeeded there are no keys and every load fails.
  AssetOperation Initialize();
  std::vector<std::string> Keys() const;  // addresses and labels; for each picture of an atlas "atlas_name"
  bool HasKey(const std::string& key) const { return !Find(key).empty(); }

  // The result is a SpriteRef, AtlasRef, TextureRef, SoundRef, TemplateRef or
  // std::shared_ptr<DataAsset>, as the catalogue says; for "atlas[name]" the SpriteRef of that picture.
  AssetOperation Load(const std::string& address);
  // A new object from the template at the address: Handle<SceneObject>. Releasing the operation destroys it.
  AssetOperation Instantiate(const std::string& address, SceneObject* parent = nullptr);
  void ReleaseInstance(SceneObject& object);
  // A scene beside the others, from the template "scenes/<name>"; the result is its root,
  // Handle<SceneObject>. Its objects have woken when the operation ends. Engine::SetActiveScene makes it the
  // active one.
  AssetOperation LoadScene(const std::string& name);
  // Lets go of the result. Objects that use it keep it alive.
  void Release(const AssetOperation& operation);
  // So far. Whoever keeps operations looks through them again after each.
  int ReleaseCount() const { return releaseCount_; }

  // Several keys count as one set: what they share counts once. Unknown ones fail the operation.
  AssetOperation DownloadSize(const std::vector<std::string>& keys);  // std::int64_t, 0 when all is cached
  AssetOperation Download(const std::vector<std::string>& keys);
  AssetOperation ClearCache(const std::vector<std::string>& keys);

  // The catalogues whose files have changed since they were read: std::vector<std::string>.
  AssetOperation CheckCatalogues();
  AssetOperation UpdateCatalogues(const std::vector<std::string>& names);

  // Gets every failed operation; without a handler they are logged.
  std::function<void(const AssetOperation&, const AssetError&)> OnError;

  // --- for tests: slow and broken networks ---
  double Delay = 0;                                            // seconds that each operation takes
  std::function<std::string(const std::string& key)> FaultOf;  // "" for none, else the error

  void Step(double deltaTime) override;

 private:
  using State = AssetOperation::State;
  struct Catalogue {
    std::string Text;
    std::vector<AddressedAsset> Assets;
  };
  AssetOperation Start(std::string key, std::function<void(State&)> finish);
  std::filesystem::path Folder() const { return engine_.Options().Assets / "addresses"; }
  std::expected<void, std::string> ReadCatalogue(const std::string& name);
  std::vector<std::string> CatalogueNames() const;
  std::vector<const AddressedAsset*> Find(const std::string& key) const;
  std::set<const AddressedAsset*> FindAll(const std::vector<std::string>& keys, AssetError& error) const;
  void LoadInto(const std::string& address, State& state);
  std::any LoadAsset(const AddressedAsset& asset);
  AtlasRef LoadAtlas(const AddressedAsset& asset) const;

  Engine& engine_;
  std::map<std::string, Catalogue> catalogues_;
  std::unordered_map<std::string, std::vector<const AddressedAsset*>> byKey_;  // in lower case
  std::set<std::string> cleared_;  // addresses that would have to be downloaded again
  const std::shared_ptr<AssetOperation::States> running_ = std::make_shared<AssetOperation::States>();
  std::vector<AssetOperation> instances_;
  int releaseCount_ = 0;
};

}  // namespace Quorvel
