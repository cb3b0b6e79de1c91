#include "engine/assets/AddressSystem.h"

#include "base/CallStack.h"
#include "base/Files.h"
#include "base/Log.h"
#include "engine/audio/SoundSystem.h"

namespace Quorvel {
namespace {

struct CatalogueFile {
  std::vector<AddressedAsset> Assets;
};

std::string LowerCase(std::string text) {
  for (char& letter : text) {
    if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
  }
  return text;
}

}  // namespace

Subscription AssetOperation::OnCompleted(std::function<void(const AssetOperation&)> handler) const {
  if (!state_) return {};
  if (std::exchange(state_->IsReported, false)) {
    if (const auto waiting = state_->Waiting.lock()) waiting->push_back(state_);
  }
  return state_->Completed.Subscribe([handler = std::move(handler)](const AssetOperation& operation) mutable {
    // It may hold the operation, which holds it: so it goes with its call.
    if (const auto once = std::exchange(handler, nullptr)) once(operation);
  });
}

AssetOperation AddressSystem::Start(std::string key, std::function<void(State&)> finish) {
  auto state = std::make_shared<State>();
  state->Key = std::move(key);
  state->Finish = std::move(finish);
  state->Waiting = running_;
  running_->push_back(state);
  return AssetOperation(std::move(state));
}

void AddressSystem::Step(double deltaTime) {
  // Handlers may start and release operations; those start with the next frame.
  const std::vector<std::shared_ptr<State>> running = std::exchange(*running_, {});
  for (const std::shared_ptr<State>& state : running) {
    if (!state->IsReleased && state->Status == OperationStatus::None) {
      state->Elapsed += deltaTime;
      state->Progress = Delay > 0 ? std::min(state->Elapsed / Delay, 0.99) : 0.99;
      if (state->Elapsed < Delay) {
        running_->push_back(state);
        continue;
      }
      state->Error.Text = FaultOf ? FaultOf(state->Key) : "";
      const auto fail = [&](std::string_view reason) {
        Log::Write(LogChannel::Exception, fmt::format("loading by address: {}", reason), ThrownLoadStack);
        state->Error.Text = "the asset cannot be loaded";
      };
      try {
        if (state->Error.Text.empty()) state->Finish(*state);
      } catch (const std::exception& error) {
        fail(error.what());
      } catch (...) {  // or the other operations of this frame would never end
        fail("unknown exception");
      }
      state->Finish = nullptr;
      const bool hasFailed = !state->Error.Text.empty();
      state->Status = hasFailed ? OperationStatus::Failed : OperationStatus::Succeeded;
      const std::string text = hasFailed ? fmt::format("{}: {}", state->Key, state->Error.Text) : "";
      if (hasFailed && OnError) OnError(AssetOperation(state), {text, state->Error.UnknownKey});
      if (hasFailed && !OnError) Log::Write(LogChannel::Warning, text, FailedLoadStack);
    }
    state->IsReported = true;
    state->Completed.Raise(AssetOperation(state));
  }
}

void AddressSystem::Release(const AssetOperation& operation) {
  if (!operation.IsValid()) return;
  State& state = *operation.state_;
  state.IsReleased = true;
  ++releaseCount_;
  state.Finish = nullptr;
  std::erase(instances_, operation);
  if (const auto* made = std::any_cast<Handle<SceneObject>>(&state.Result); made && *made) (*made)->Destroy();
  state.Result.reset();
}

// --- catalogues ---

AssetOperation AddressSystem::Initialize() {
  return Start("catalogues", [this](State& state) {
    for (const std::string& name : CatalogueNames()) {
      const auto read = ReadCatalogue(name);
      if (!read) state.Error.Text = read.error();
    }
  });
}

std::vector<std::string> AddressSystem::CatalogueNames() const {
  std::vector<std::string> names;
  std::error_code ignored;
  for (const auto& file : std::filesystem::directory_iterator(Folder(), ignored)) {
    if (file.path().extension() == ".json") names.push_back(file.path().stem().string());
  }
  std::ranges::sort(names);
  return names;
}

std::expected<void, std::string> AddressSystem::ReadCatalogue(const std::string& name) {
  const std::filesystem::path file = Folder() / (name + ".json");
  auto text = Files::Read(file);
  if (!text) return std::unexpected(text.error());
  const auto json = Json::Parse(*text, Json::Comments::Allow);
  if (!json) return std::unexpected(fmt::format("{}: {}", file.string(), json.error().ToText()));
  const JsonRules rules{.EnumsAsNames = true, .UnknownMembersAreProblems = true};
  Reading reading(rules);
  CatalogueFile read;
  FromJson(*json, read, reading);
  if (!reading.Problems.empty()) {
    return std::unexpected(fmt::format("{}: {}", file.string(), fmt::join(reading.Problems, "; ")));
  }
  for (AddressedAsset& asset : read.Assets) {
    if (asset.What != AddressedAsset::Kind::Atlas) continue;
    for (const auto& [picture, sprite] : LoadAtlas(asset)->Sprites) {
      asset.Labels.push_back(fmt::format("{}_{}", asset.Address, picture));
    }
  }
  catalogues_[name] = {std::move(*text), std::move(read.Assets)};
  byKey_.clear();
  for (const auto& [file, catalogue] : catalogues_) {
    for (const AddressedAsset& asset : catalogue.Assets) {
      std::set<std::string> keys{LowerCase(asset.Address)};
      for (const std::string& label : asset.Labels) keys.insert(LowerCase(label));
      for (const std::string& key : keys) byKey_[key].push_back(&asset);
    }
  }
  return {};
}

std::vector<std::string> AddressSystem::Keys() const {
  std::set<std::string> keys;
  for (const auto& [name, catalogue] : catalogues_) {
    for (const AddressedAsset& asset : catalogue.Assets) {
      keys.insert(asset.Address);
      keys.insert(asset.Labels.begin(), asset.Labels.end());
    }
  }
  return {keys.begin(), keys.end()};
}

std::vector<const AddressedAsset*> AddressSystem::Find(const std::string& key) const {
  const auto found = byKey_.find(LowerCase(key));
  return found == byKey_.end() ? std::vector<const AddressedAsset*>() : found->second;
}

std::set<const AddressedAsset*> AddressSystem::FindAll(const std::vector<std::string>& keys,
                                                       AssetError& error) const {
  std::set<const AddressedAsset*> all;
  for (const std::string& key : keys) {
    const auto found = Find(key);
    if (found.empty()) error = {fmt::format("no catalogue has the key \"{}\"", key), key};
    all.insert(found.begin(), found.end());
  }
  return all;
}

AssetOperation AddressSystem::CheckCatalogues() {
  return Start("catalogues", [this](State& state) {
    std::vector<std::string> changed;
    for (const std::string& name : CatalogueNames()) {
      const auto text = Files::Read(Folder() / (name + ".json"));
      if (text && *text != catalogues_[name].Text) changed.push_back(name);
    }
    state.Result = std::move(changed);
  });
}

AssetOperation AddressSystem::UpdateCatalogues(const std::vector<std::string>& names) {
  return Start("catalogues", [this, names](State& state) {
    for (const std::string& name : names) {
      const auto read = ReadCatalogue(name);
      if (!read) state.Error.Text = read.error();
    }
  });
}

// --- the cache ---

AssetOperation AddressSystem::DownloadSize(const std::vector<std::string>& keys) {
  return Start(fmt::format("{}", fmt::join(keys, ", ")), [this, keys](State& state) {
    std::int64_t size = 0;
    for (const AddressedAsset* asset : FindAll(keys, state.Error)) {
      if (cleared_.contains(asset->Address)) size += asset->Size;
    }
    state.Result = size;
  });
}

AssetOperation AddressSystem::Download(const std::vector<std::string>& keys) {
  return Start(fmt::format("{}", fmt::join(keys, ", ")), [this, keys](State& state) {
    for (const AddressedAsset* asset : FindAll(keys, state.Error)) cleared_.erase(asset->Address);
  });
}

AssetOperation AddressSystem::ClearCache(const std::vector<std::string>& keys) {
  return Start(fmt::format("{}", fmt::join(keys, ", ")), [this, keys](State& state) {
    for (const AddressedAsset* asset : FindAll(keys, state.Error)) cleared_.insert(asset->Address);
  });
}

// --- loading ---

AssetOperation AddressSystem::Load(const std::string& address) {
  return Start(address, [this, address](State& state) { LoadInto(address, state); });
}

AssetOperation AddressSystem::Instantiate(const std::string& address, SceneObject* parent) {
  AssetOperation operation = Start(address, [this, address, hasParent = parent != nullptr,
                                             parent = Handle<SceneObject>(parent)](State& state) {
    LoadInto(address, state);
    if (!state.Error.Text.empty()) return;
    const auto* blueprint = std::any_cast<TemplateRef>(&state.Result);
    if (!blueprint) {
      state.Error.Text = "it is no template";
    } else if (hasParent && !parent) {
      state.Error.Text = "its parent is gone";
    } else {
      state.Result = Handle<SceneObject>((*blueprint)->Instantiate(parent.Get()));
    }
  });
  std::erase_if(instances_, [](const AssetOperation& made) {  // destroyed without a word
    return made.IsDone() && !made.Result<Handle<SceneObject>>();
  });
  instances_.push_back(operation);
  return operation;
}

AssetOperation AddressSystem::LoadScene(const std::string& name) {
  return Start(name, [this, name](State& state) {
    const TemplateRef content = engine_.System<TemplateSystem>().Load("scenes/" + name);
    if (!content) {
      state.Error.Text = "there is no such scene";
      return;
    }
    SceneObject& scene = engine_.LoadScene(name);
    content->Instantiate(&scene);
    state.Result = Handle<SceneObject>(scene);
  });
}

void AddressSystem::ReleaseInstance(SceneObject& object) {
  const auto found = std::ranges::find_if(
      instances_, [&](const AssetOperation& made) { return made.Result<Handle<SceneObject>>() == &object; });
  if (found != instances_.end()) Release(AssetOperation(*found));
}

void AddressSystem::LoadInto(const std::string& address, State& state) {
  const std::size_t bracket = address.ends_with(']') ? address.find('[') : std::string::npos;
  const std::string key = address.substr(0, bracket);
  const auto found = Find(key);
  const auto named = std::ranges::find_if(
      found, [&](const AddressedAsset* asset) { return LowerCase(asset->Address) == LowerCase(key); });
  if (found.empty()) {
    state.Error = {fmt::format("no catalogue has the key \"{}\"", address), address};
    return;
  }
  state.Result = LoadAsset(named == found.end() ? *found.front() : **named);
  if (bracket != std::string::npos) {
    const std::string picture = address.substr(bracket + 1, address.size() - bracket - 2);
    const auto* atlas = std::any_cast<AtlasRef>(&state.Result);
    const SpriteRef sprite = atlas ? (*atlas)->Find(picture) : nullptr;
    state.Result = sprite ? std::any(sprite) : std::any();
  }
  if (!state.Result.has_value()) state.Error.Text = "its content is missing or broken";
}

AtlasRef AddressSystem::LoadAtlas(const AddressedAsset& asset) const {
  const auto& library = engine_.System<SpriteLibrary>();
  const std::string folder = asset.Source + "/";
  auto atlas = std::make_shared<SpriteAtlas>(SpriteAtlas{asset.Address, {}});
  for (const std::string& name : library.Names()) {
    if (name.starts_with(folder)) atlas->Sprites[name.substr(folder.size())] = library.Find(name);
  }
  return atlas;
}

std::any AddressSystem::LoadAsset(const AddressedAsset& asset) {
  const auto present = [](auto reference) { return reference ? std::any(reference) : std::any(); };
  switch (asset.What) {
    case AddressedAsset::Kind::Sprite:
      return present(engine_.System<SpriteLibrary>().Find(asset.Source));
    case AddressedAsset::Kind::Atlas:
      return LoadAtlas(asset);
    case AddressedAsset::Kind::Texture: {
      // Large pictures that the build drew have a texture of their own.
      if (const SpriteRef packed = engine_.System<SpriteLibrary>().Find(asset.Source)) return packed->Source;
      const auto bytes = Files::Read(engine_.Options().Assets / asset.Source);
      const auto picture = bytes ? Picture::Decode(*bytes) : std::unexpected(bytes.error());
      return picture
                 ? std::any(TextureRef(Texture::From(std::filesystem::path(asset.Source).stem(), *picture)))
                 : std::any();
    }
    case AddressedAsset::Kind::Sound: {
      const SoundRef sound = engine_.System<SoundSystem>().Get(asset.Source);
      return sound && !sound->IsMissing() ? std::any(sound) : std::any();
    }
    case AddressedAsset::Kind::Template:
      return present(engine_.System<TemplateSystem>().Load(asset.Source));
    case AddressedAsset::Kind::Data:
      return present(engine_.System<TemplateSystem>().LoadData(asset.Source));
  }
  return {};
}

using AssetKind = AddressedAsset::Kind;
ENUM(AssetKind, Sprite, Atlas, Texture, Sound, Template, Data)
RECORD(AddressedAsset, (Address, As("address")), (What, As("kind")), (Source, As("source")),
       (Size, As("size")), (Labels, As("labels")))
RECORD(CatalogueFile, (Assets, As("assets")))

}  // namespace Quorvel
