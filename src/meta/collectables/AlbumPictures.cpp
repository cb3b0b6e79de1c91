#include "meta/collectables/AlbumPictures.h"

#include "framework/DataFramework.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumAddressables.h"
#include "meta/collectables/AlbumSwitch.h"
#include "meta/inbox/InboxHelper.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "presentation/flow/WaitFor.h"

namespace Quorvel {

COMPONENT(AlbumPictures, Component)

namespace {

std::optional<int> ConfiguredMotives() {
  const Collectables* album = Lookups::HasPlayer() ? Album::Configured() : nullptr;
  return album ? std::optional(album->eventMotivesId) : std::nullopt;
}

}  // namespace

bool AlbumPictures::HasCachedAddressables() {
  const AlbumPictures* self = Service<AlbumPictures>::Get();
  return self && self->cached_ && self->cached_ == ConfiguredMotives() &&
         Lookups::Assets().HasKey(EventAddressable(*self->cached_).Address());  // newer content may lack it
}

void AlbumPictures::Check() {
  AlbumPictures* self = Service<AlbumPictures>::Get();
  if (self && !self->fetch_.IsRunning()) self->asked_.reset();
}

CommandDelegate AlbumPictures::WaitForAnswer() {
  const auto isKnown = [] {
    const AlbumPictures* self = Service<AlbumPictures>::Get();
    return !self || !ConfiguredMotives() || self->answered_ == ConfiguredMotives();
  };
  return WaitFor(isKnown, 3);
}

void AlbumPictures::OnFrame() {
  const auto motives = ConfiguredMotives();
  if (!motives || motives == asked_ || !Lookups::Assets().IsInitialized()) return;
  asked_ = motives;
  fetch_.Stop();
  fetch_ = StartRoutine(Fetch(*motives));
}

// Question and download end by themselves when their time is up.
Routine AlbumPictures::Fetch(int motives) {
  const AddressableRefs bundles{std::make_shared<EventAddressable>(motives)};
  for (const bool isDownloaded : {false, true}) {
    const Answer<std::optional<bool>> answer;
    Lookups::Assets().AreAllBundlesCached(bundles, [answer](std::optional<bool> is) { answer.Give(is); });
    while (!answer.HasCome()) co_yield nullptr;
    const bool wasMissed = std::exchange(answered_, motives) == motives && cached_ != motives;
    // A question that fails takes nothing away.
    if (const std::optional<bool> is = *answer.Get()) cached_ = *is ? std::optional(motives) : std::nullopt;
    if (cached_ == motives) {
      InboxHelper& inbox = DataFramework::Instance()->InboxHelper();
      if (wasMissed && inbox.CanShowPopups()) inbox.Enqueue("album", AlbumSwitch::CallCollectablesStart());
      co_return;
    }
    if (isDownloaded || !Album::CanCacheCollectablesEvent()) co_return;
    const auto download = Lookups::Assets().CacheBundles(bundles, AddressableManager::DefaultTimeout, true);
    while (download && !download->IsDone()) co_yield nullptr;
  }
}

}  // namespace Quorvel
