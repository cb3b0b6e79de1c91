#pragma once

#include <map>
#include <set>

#include "engine/assets/AddressBook.h"
#include "engine/assets/ServedContent.h"
#include "engine/render/SpriteLibrary.h"
#include "engine/template/Template.h"

namespace Quorvel {

// Content that the game names by address, in whatever case, and loads while it runs. Catalogues below
// assets/addresses say what ships; it lies in this program's packed files, so its download only takes note of
// itself. A server may have more, and newer versions: its catalogue counts once the new version of everything
// that is here is here, too. Every operation ends on a later frame, at the earliest the next one.
class AddressSystem final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Input;
  explicit AddressSystem(Engine& engine) : engine_(engine), book_(engine) {}

  // Where newer content is and where it is kept. Before Initialize, which asks no server.
  void Connect(IWeb& web, std::string address, std::filesystem::path folder, ServedTables tables);

  // Reads the catalogues. Until it has succeeded there are no keys and every load fails.
  AssetOperation Initialize();
  // Addresses and labels; for each picture of an atlas "atlas_name".
  std::vector<std::string> Keys() const { return book_.Keys(); }
  bool HasKey(const std::string& key) const { return !book_.Find(key).empty(); }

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

  // Several keys count as one set: what they share counts once. Unknown ones fail the operation. What comes
  // from a server counts by its files.
  AssetOperation DownloadSize(const std::vector<std::string>& keys);  // std::int64_t, 0 when all is cached
  AssetOperation Download(const std::vector<std::string>& keys);
  AssetOperation ClearCache(const std::vector<std::string>& keys);

  // The catalogues that have changed since they were read, on the disk or on the server:
  // std::vector<std::string>.
  AssetOperation CheckCatalogues();
  // The result are the addresses whose pictures or tables may have changed: std::vector<std::string>.
  AssetOperation UpdateCatalogues(const std::vector<std::string>& names);

  // Gets every failed operation; without a handler they are logged.
  std::function<void(const AssetOperation&, const AssetError&)> OnError;

  // --- for tests: slow and broken networks ---
  double Delay = 0;                                            // seconds that each operation takes
  std::function<std::string(const std::string& key)> FaultOf;  // "" for none, else the error

  void Step(double deltaTime) override;

 private:
  using State = AssetOperation::State;
  using Assets = std::set<const AddressedAsset*>;
  using Finish = std::function<void(State&)>;
  // What comes before `finish` when there is a server; without one it is left out.
  using Work = std::function<Routine(State&)>;
  AssetOperation Start(std::string key, Finish finish, const Work& work = {});
  void ReadCatalogues(const std::vector<std::string>& names, State& state);
  AssetOperation StartLoad(const std::string& address, Finish finish);
  void LoadInto(const std::string& address, State& state);
  std::any LoadAsset(const AddressedAsset& asset);

  static ServedContent::Course CourseOf(State& state) { return {state.Progress, state.Error.Text}; }
  void Adopt(ServerCatalogue next);  // from here on it counts
  bool IsKnown(const AddressedAsset& asset, const std::set<std::string>& sounds) const;
  bool IsHere(const AddressedAsset& asset) const { return asset.Pages.empty() || server_->IsHere(asset); }
  ServedContent::Pages MissingPages(const Assets& assets) const;
  Routine Fetch(std::function<Assets()> wanted, ServedContent::Course course);
  // The new version of everything that is here today.
  ServedContent::Pages MissingForSwitch(const ServerCatalogue& next) const;

  Engine& engine_;
  AddressBook book_;
  std::unique_ptr<ServedContent> server_;  // none: only what ships
  std::set<std::string> cleared_;          // addresses that would have to be downloaded again
  const std::shared_ptr<AssetOperation::States> running_ = std::make_shared<AssetOperation::States>();
  std::vector<AssetOperation> instances_;
  int releaseCount_ = 0;
};

}  // namespace Quorvel
