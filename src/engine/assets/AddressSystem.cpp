/*
 * Runs loading by address as operations spread over frames. Start queues an operation, and Step
 * moves it on: first its Work, which fetches from a server, then its Finish, which produces the
 * result, then its handlers. Load, Instantiate, downloads and catalogue updates are all built from
 * these two parts. Catalogues pass through ReadCatalogues, which adopts what the server has ready
 * and indexes the book anew. Loading falls back on the shipped version while pages of the served
 * one are missing.
 */
#include "engine/assets/AddressSystem.h"

#include "base/CallStack.h"
#include "base/Log.h"
#include "engine/audio/SoundSystem.h"
#include "engine/template/DataReader.h"

namespace Quorvel {
namespace {

// Where "[picture]" begins in the address of one inside an atlas.
std::size_t PictureIn(const std::string& address) {
  // In "icons[coin]" this is 5. Without a picture it is npos, which makes substr(0, ...) keep the
  // whole address.
  return address.ends_with(']') ? address.find('[') : std::string::npos;
}

}  // namespace

// A handler may come after the operation was reported. Then the operation is queued again, and the
// next Step raises Completed once more; handlers that have run are empty by then, so none runs
// twice. Clearing the flag keeps several late handlers from queueing it several times.
Subscription AssetOperation::OnCompleted(std::function<void(const AssetOperation&)> handler) const {
  if (!state_) return {};
  if (std::exchange(state_->IsReported, false)) {
    // The queue is held weakly, as an operation may outlive the system.
    if (const auto waiting = state_->Waiting.lock()) waiting->push_back(state_);
  }
  return state_->Completed.Subscribe([handler = std::move(handler)](const AssetOperation& operation) mutable {
    // It may hold the operation, which holds it: so it goes with its call.
    if (const auto once = std::exchange(handler, nullptr)) once(operation);
  });
}

// Finishes nothing at once, even if all is at hand: the first Step after this does, so the caller
// has time to add handlers.
AssetOperation AddressSystem::Start(std::string key, Finish finish, const Work& work) {
  auto state = std::make_shared<State>();
  state->Key = std::move(key);
  state->Finish = std::move(finish);
  state->Waiting = running_;
  // Without a server the work is dropped, so the routines given here may use server_ unchecked.
  if (server_ && work) state->Work = work(*state);
  running_->push_back(state);
  return AssetOperation(std::move(state));
}

void AddressSystem::Step(double deltaTime) {
  if (server_) server_->Step();
  // Handlers may start and release operations; those start with the next frame.
  const std::vector<std::shared_ptr<State>> running = std::exchange(*running_, {});
  for (const std::shared_ptr<State>& state : running) {
    // A released operation has lost its Finish and must not run. It can be released by a handler
    // earlier in this same loop. One that is done already is here only for late handlers.
    if (!state->IsReleased && state->Status == OperationStatus::None) {
      state->Elapsed += deltaTime;
      // Without work, the progress follows the delay: 0.3 of 0.6 seconds shows 0.5. It stays at
      // 0.99 at most until the operation is done.
      if (!state->Work) state->Progress = Delay > 0 ? std::min(state->Elapsed / Delay, 0.99) : 0.99;
      if (state->Elapsed < Delay) {
        running_->push_back(state);
        continue;
      }
      // A text from FaultOf makes the operation fail, and neither its work nor its Finish runs.
      state->Error.Text = FaultOf ? FaultOf(state->Key) : "";
      // The log gets the actual reason, the operation only a general one.
      const auto fail = [&](std::string_view reason) {
        Log::Write(LogChannel::Exception, fmt::format("loading by address: {}", reason), ThrownLoadStack);
        state->Error.Text = "the asset cannot be loaded";
      };
      try {
        // Work that isn't finished puts the operation back for the next frame.
        if (double left = deltaTime; state->Error.Text.empty() && state->Work && !state->Work.Tick(left)) {
          running_->push_back(state);
          continue;
        }
        // Asked again, because the work may have ended with an error.
        if (state->Error.Text.empty()) state->Finish(*state);
      } catch (const std::exception& error) {
        fail(error.what());
      } catch (...) {  // or the other operations of this frame would never end
        fail("unknown exception");
      }
      // Lets go of what the closures captured before any handler runs.
      state->Finish = nullptr;
      state->Work = {};
      const bool hasFailed = !state->Error.Text.empty();
      state->Status = hasFailed ? OperationStatus::Failed : OperationStatus::Succeeded;
      const std::string text = hasFailed ? fmt::format("{}: {}", state->Key, state->Error.Text) : "";
      // OnError takes the place of the warning in the log.
      if (hasFailed && OnError) OnError(AssetOperation(state), {text, state->Error.UnknownKey});
      if (hasFailed && !OnError) Log::Write(LogChannel::Warning, text, FailedLoadStack);
    }
    // Set before the handlers run, so one that subscribes again during its call queues the
    // operation for the next frame.
    state->IsReported = true;
    state->Completed.Raise(AssetOperation(state));
  }
}

// Drops the result and what is still to be done. An object that Instantiate or LoadScene made is
// destroyed with it, unless it is gone already.
void AddressSystem::Release(const AssetOperation& operation) {
  if (!operation.IsValid()) return;
  State& state = *operation.state_;
  state.IsReleased = true;
  ++releaseCount_;
  state.Finish = nullptr;
  state.Work = {};
  std::erase(instances_, operation);
  if (const auto* made = std::any_cast<Handle<SceneObject>>(&state.Result); made && *made) (*made)->Destroy();
  state.Result.reset();
}

// --- catalogues ---

void AddressSystem::Connect(IWeb& web, std::string address, std::filesystem::path folder,
                            ServedTables tables) {
  // Start looks for the server when an operation is created, so those created before this get no
  // work.
  server_ = std::make_unique<ServedContent>(web, std::move(address), std::move(folder), std::move(tables));
}

AssetOperation AddressSystem::Initialize() {
  // With a server, its last catalogue is read first, so that ReadCatalogues can adopt it along
  // with the shipped ones.
  return Start(
      "catalogues", [this](State& state) { ReadCatalogues(book_.Catalogues(), state); },
      [this](State&) { return server_->ReadLast(); });
}

void AddressSystem::ReadCatalogues(const std::vector<std::string>& names, State& state) {
  for (const std::string& name : names) {
    const auto read = book_.Read(name);
    // The other catalogues are still read; of several errors the last one stays.
    if (!read) state.Error.Text = read.error();
  }
  if (auto next = server_ ? server_->TakeNext() : std::nullopt) Adopt(*std::move(next));
  std::vector<AddressedAsset> none;
  // Needed even after an error: Read and Adopt may have replaced assets that the index points to.
  book_.Index(server_ ? server_->Current().Assets : none);
}

// Its result is the list of names that UpdateCatalogues takes: shipped files whose text differs,
// and the server's catalogue if another one is offered or the current one still lacks pages.
AssetOperation AddressSystem::CheckCatalogues() {
  return Start(
      "catalogues",
      [this](State& state) {
        std::vector<std::string> changed;
        for (const std::string& name : book_.Catalogues())
          if (book_.HasChanged(name)) changed.push_back(name);
        if (server_ && !server_->Offered().empty() &&
            (server_->Offered() != server_->Current().Name || !MissingForSwitch(server_->Current()).empty()))
          changed.push_back(server_->Offered());
        state.Result = std::move(changed);
      },
      [this](State&) { return server_->AskNewest(); });
}

// Splits the names into shipped catalogues and the server's. The server's is fetched as the work,
// and only the first such name counts; the shipped ones are read in Finish.
AssetOperation AddressSystem::UpdateCatalogues(const std::vector<std::string>& names) {
  const auto served = std::ranges::find_if(names, ServedContent::IsCatalogue);
  std::vector<std::string> shipped = names;
  std::erase_if(shipped, ServedContent::IsCatalogue);
  Work fetch;
  if (served != names.end()) {
    fetch = [this, name = *served](State& state) {
      return server_->FetchCatalogue(
          name, [this](const ServerCatalogue& next) { return MissingForSwitch(next); }, CourseOf(state));
    };
  }
  // Collects the served addresses before and after the switch, so the result names new and
  // withdrawn assets, each once.
  const auto read = [this, shipped](State& state) {
    std::set<std::string> addresses;
    const auto addServed = [&] {
      if (!server_) return;
      for (const AddressedAsset& asset : server_->Current().Assets)
        if (asset.What != AddressedAsset::Kind::Template)  // their objects would go, too
          addresses.insert(asset.Address);
    };
    addServed();  // what is withdrawn changes, too
    ReadCatalogues(shipped, state);
    addServed();
    state.Result = std::vector(addresses.begin(), addresses.end());
  };
  return Start("catalogues", read, fetch);
}

// --- with a server ---

void AddressSystem::Adopt(ServerCatalogue next) {
  // The pictures go into the library first, because IsKnown and AddPictureLabels look there.
  auto& library = engine_.System<SpriteLibrary>();
  for (auto& [name, picture] : next.Pictures) library.Add(std::move(picture));
  next.Pictures.clear();
  const std::set<std::string> sounds = engine_.System<SoundSystem>().Names();  // from the disk
  std::vector<AddressedAsset> known;
  std::size_t labels = 0;
  for (AddressedAsset& asset : next.Assets) {
    if (!IsKnown(asset, sounds)) continue;
    book_.AddPictureLabels(asset);
    labels += asset.Labels.size();
    // Counts the labels of all assets together. The one that goes over the limit and those behind
    // it are left out.
    if (labels > ServerCatalogue::MostInAtlases) break;
    known.push_back(std::move(asset));
  }
  next.Assets = std::move(known);
  // The index still points to the previous assets here; ReadCatalogues rebuilds it right after.
  server_->MakeCurrent(std::move(next));
}

// Another version of this program may have pictures, templates and sounds that this one lacks.
bool AddressSystem::IsKnown(const AddressedAsset& asset, const std::set<std::string>& sounds) const {
  const auto& library = engine_.System<SpriteLibrary>();
  switch (asset.What) {
    case AddressedAsset::Kind::Atlas:
      // An atlas with pages is accepted even while its folder has no sprites.
      return !asset.Pages.empty() || !library.Folder(asset.Source)->Sprites.empty();
    case AddressedAsset::Kind::Template:
      return engine_.System<TemplateSystem>().Exists(asset.Source);
    case AddressedAsset::Kind::Sound:
      return sounds.contains(asset.Source);
    case AddressedAsset::Kind::Sprite:
    case AddressedAsset::Kind::Texture:
    case AddressedAsset::Kind::Data:
      break;
  }
  // An asset that names no pictures passes.
  return std::ranges::all_of(asset.Pictures,
                             [&](const std::string& name) { return library.Find(name) != nullptr; });
}

ServedContent::Pages AddressSystem::MissingPages(const Assets& assets) const {
  std::set<std::size_t> pages;
  // A set, so a page that several assets share counts once.
  for (const AddressedAsset* asset : assets) pages.insert(asset->Pages.begin(), asset->Pages.end());
  return server_ ? server_->Missing(server_->Current(), pages) : ServedContent::Pages();
}

// A coroutine that goes on after the call has returned, hence its parameters by value. It asks for
// the wanted assets anew in each round, since pointers from an earlier round may belong to a
// catalogue that was replaced.
Routine AddressSystem::Fetch(std::function<Assets()> wanted, ServedContent::Course course) {
  while (course.Error.empty()) {  // a newer catalogue may count meanwhile, with other pages
    ServedContent::Pages missing = MissingPages(wanted());
    if (missing.empty()) break;
    co_yield server_->FetchPages(std::move(missing), course);
  }
}

// Gives the pages that must arrive before the next catalogue may count: those of its data, and
// those of assets with an address or label that is completely here now. If one of three assets
// labelled "spring" is missing, that label asks for nothing.
ServedContent::Pages AddressSystem::MissingForSwitch(const ServerCatalogue& next) const {
  // Everything is asked once: an asset may have thousands of pages and labels, and share them.
  Assets missing;
  // Assets that ship are here in any case, unless their address was cleared.
  for (const AddressedAsset* asset : book_.All())
    if (cleared_.contains(asset->Address) || (!asset->Shipped && !IsHere(*asset))) missing.insert(asset);
  std::map<const AddressBook::List*, bool> answers;
  const auto isHere = [&](const std::string& key) {
    // Find gives the same list for the same key, so its address can stand for the answer. Unknown
    // keys share one empty list, which counts as not here.
    const AddressBook::List& found = book_.Find(key);
    const auto [answer, isNew] = answers.try_emplace(&found);
    if (isNew) {
      answer->second = !found.empty() && std::ranges::none_of(found, [&](const AddressedAsset* asset) {
        return missing.contains(asset);
      });
    }
    return answer->second;
  };
  std::set<std::size_t> pages;
  for (const AddressedAsset& asset : next.Assets) {
    if (asset.What == AddressedAsset::Kind::Data || isHere(asset.Address) ||
        std::ranges::any_of(asset.Labels, isHere))
      pages.insert(asset.Pages.begin(), asset.Pages.end());
  }
  return server_->Missing(next, pages);
}

// --- the cache ---

AssetOperation AddressSystem::DownloadSize(const std::vector<std::string>& keys) {
  return Start(fmt::format("{}", fmt::join(keys, ", ")), [this, keys](State& state) {
    std::int64_t size = 0;
    Assets served;
    for (const AddressedAsset* asset : book_.FindAll(keys, state.Error)) {
      // A cleared asset counts with its own size, that of the shipped version if there is one.
      if (cleared_.contains(asset->Address)) size += (asset->Shipped ? asset->Shipped : asset)->Size;
      if (!asset->Shipped) served.insert(asset);
    }
    for (const ServerCatalogue::Page& page : MissingPages(served))
      size += static_cast<std::int64_t>(page.Size);
    // Stored as std::int64_t, the type a reader of the result has to ask for.
    state.Result = size;
  });
}

AssetOperation AddressSystem::Download(const std::vector<std::string>& keys) {
  return Start(
      fmt::format("{}", fmt::join(keys, ", ")),
      [this, keys](State& state) {
        // Runs only after the pages have arrived without an error. Unknown keys are reported here,
        // as the work ignores them.
        for (const AddressedAsset* asset : book_.FindAll(keys, state.Error)) cleared_.erase(asset->Address);
      },
      [this, keys](State& state) {
        const auto wanted = [this, keys] {
          AssetError ignored;
          return book_.FindAll(keys, ignored);
        };
        return Fetch(wanted, CourseOf(state));
      });
}

AssetOperation AddressSystem::ClearCache(const std::vector<std::string>& keys) {
  return Start(fmt::format("{}", fmt::join(keys, ", ")), [this, keys](State& state) {
    const Assets all = book_.FindAll(keys, state.Error);
    std::set<std::size_t> pages;
    for (const AddressedAsset* asset : all) {
      // Marks the asset as not downloaded, also when it has no pages to remove.
      cleared_.insert(asset->Address);
      pages.insert(asset->Pages.begin(), asset->Pages.end());
    }
    if (pages.empty()) return;
    for (const AddressedAsset* other : book_.All()) {  // that share a page
      // If the cleared asset has pages 1 and 2 and another one has 2 and 3, only page 1 goes.
      if (!all.contains(other))
        std::erase_if(pages, [&](std::size_t page) { return other->Pages.contains(page); });
    }
    server_->Remove(pages);
  });
}

// --- loading ---

// What ships needs no waiting for its newer version. What doesn't comes with all that shares its labels: a
// season is never seen by halves.
AssetOperation AddressSystem::StartLoad(const std::string& address, Finish finish) {
  // Looks the asset up by the address each time it is asked, not once at the start. No assets
  // means nothing to fetch.
  const auto wanted = [this, address] {
    const AddressedAsset* asset = book_.Choose(address.substr(0, PictureIn(address)));
    if (!asset || asset->Shipped) return Assets();
    AssetError ignored;
    Assets all = book_.FindAll(asset->Labels, ignored);
    all.insert(asset);
    return all;
  };
  return Start(address, std::move(finish),
               [this, wanted](State& state) { return Fetch(wanted, CourseOf(state)); });
}

AssetOperation AddressSystem::Load(const std::string& address) {
  return StartLoad(address, [this, address](State& state) { LoadInto(address, state); });
}

// Loads the template, then replaces it in the result with a handle to the object made from it. The
// parent is held by a handle as well, for it may be destroyed while the operation waits.
AssetOperation AddressSystem::Instantiate(const std::string& address, SceneObject* parent) {
  AssetOperation operation = StartLoad(address, [this, address, hasParent = parent != nullptr,
                                                 parent = Handle<SceneObject>(parent)](State& state) {
    LoadInto(address, state);
    if (!state.Error.Text.empty()) return;
    const auto* blueprint = std::any_cast<TemplateRef>(&state.Result);
    if (!blueprint) {
      state.Error.Text = "it is no template";
    } else if (hasParent && !parent) {
      state.Error.Text = "its parent is gone";
    } else {
      // The template is still in the result while it is used; the assignment replaces it
      // afterwards.
      state.Result = Handle<SceneObject>((*blueprint)->Instantiate(parent.Get()));
    }
  });
  // Also sweeps out operations that failed. Those still running have no object yet and stay.
  std::erase_if(instances_, [](const AssetOperation& made) {  // destroyed without a word
    return made.IsDone() && !made.Result<Handle<SceneObject>>();
  });
  instances_.push_back(operation);
  return operation;
}

AssetOperation AddressSystem::LoadScene(const std::string& name) {
  return Start(name, [this, name](State& state) {
    // Looked up before the engine is asked for the scene, so a wrong name never gets that far.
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
  // Passes a copy, because Release erases the entry from instances_ and a reference to it would
  // not survive that.
  if (found != instances_.end()) Release(AssetOperation(*found));
}

// Leaves either a result or an error text in the state. Instantiate relies on this to know whether
// it may go on.
void AddressSystem::LoadInto(const std::string& address, State& state) {
  const AddressedAsset* asset = book_.Choose(address.substr(0, PictureIn(address)));
  if (!asset) {
    state.Error = {fmt::format("no catalogue has the key \"{}\"", address), address};
    return;
  }
  // Without all its pages the served version gives way to the shipped one. If there is none, the
  // result stays empty and the last check reports it.
  if (!IsHere(*asset)) asset = asset->Shipped;
  if (asset) state.Result = LoadAsset(*asset);
  const std::size_t bracket = PictureIn(address);
  if (bracket != std::string::npos) {
    // Cuts out the part between the brackets: "icons[coin]" has 11 characters and its bracket at
    // 5, so this takes 4 from position 6.
    const std::string picture = address.substr(bracket + 1, address.size() - bracket - 2);
    // Null if the asset is no atlas, so a picture asked of anything else ends as missing content.
    const auto* atlas = std::any_cast<AtlasRef>(&state.Result);
    const SpriteRef sprite = atlas ? (*atlas)->Find(picture) : nullptr;
    state.Result = sprite ? std::any(sprite) : std::any();
  }
  if (!state.Result.has_value()) state.Error.Text = "its content is missing or broken";
}

std::any AddressSystem::LoadAsset(const AddressedAsset& asset) {
  // An any that holds a null reference still has a value. This makes it empty, so LoadInto notices
  // the failure.
  const auto present = [](auto reference) { return reference ? std::any(reference) : std::any(); };
  switch (asset.What) {
    case AddressedAsset::Kind::Sprite:
      return present(engine_.System<SpriteLibrary>().Find(asset.Source));
    case AddressedAsset::Kind::Atlas: {
      // A copy, since the name and the sprites are changed below and the library's own atlas must
      // stay as it is.
      auto atlas = std::make_shared<SpriteAtlas>(*engine_.System<SpriteLibrary>().Folder(asset.Source));
      atlas->Name = asset.Address;
      if (asset.Shipped) {  // the served one may be made for another release, and lack some of this one's
        const AtlasRef shipped = engine_.System<SpriteLibrary>().Folder(asset.Shipped->Source);
        // Insert skips names that are there already, so served pictures win and shipped ones fill
        // the gaps.
        atlas->Sprites.insert(shipped->Sprites.begin(), shipped->Sprites.end());
      }
      return AtlasRef(std::move(atlas));
    }
    case AddressedAsset::Kind::Texture: {
      // Large pictures that the build drew have a texture of their own.
      if (const SpriteRef packed = engine_.System<SpriteLibrary>().Find(asset.Source)) return packed->Source;
      const auto picture = Picture::Read(engine_.Options().Assets / asset.Source);
      return picture
                 ? std::any(TextureRef(Texture::From(std::filesystem::path(asset.Source).stem(), *picture)))
                 : std::any();
    }
    case AddressedAsset::Kind::Sound: {
      const SoundRef sound = engine_.System<SoundSystem>().Get(asset.Source);
      // Get can return a sound that is marked as missing, which counts as a failure here.
      return sound && !sound->IsMissing() ? std::any(sound) : std::any();
    }
    case AddressedAsset::Kind::Template:
      return present(engine_.System<TemplateSystem>().Load(asset.Source));
    case AddressedAsset::Kind::Data:
      // An asset that carries its own table is read from that, any other from its source.
      return present(asset.Table.IsNull() ? engine_.System<TemplateSystem>().LoadData(asset.Source)
                                          : ReadDataAsset(asset.Source, asset.Table));
  }
  return {};
}

}  // namespace Quorvel
