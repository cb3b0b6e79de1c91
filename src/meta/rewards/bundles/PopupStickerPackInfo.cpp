#include "meta/rewards/bundles/PopupStickerPackInfo.h"

#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "core/types/SpriteAsset.h"
#include "meta/collectables/Album.h"
#include "player/Bundles.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(StickerPreview, Component,
          FIELDS(titleText_, explanationText_, stickerPackImage_, goodAssetProvider_))
COMPONENT(PopupStickerPackInfo, PopupBase, FIELDS(list_))

namespace {

using CardPack = CollectablesModel::CardPack;

// The rarest sticker that it promises. None while it may bring a spare though one of that kind is missing.
std::string PromiseOf(const CardPack& pack) {
  const CollectablesModel::StickerPack* live = Album::LivePack(pack.type);
  const auto& assurances = live && live->assurances ? *live->assurances : pack.assurances;
  const auto best = std::ranges::max_element(assurances, {}, &CardPack::Assurance::rarity);
  if (best == assurances.end() || !best->rarity || !best->newOne || best->setId) return "";
  return "\n" + Extension::FormatWith(Translate("genericOffers_PackPromise"),
                                      GetGoldenStarSprite(static_cast<int>(*best->rarity) + 1));
}

}  // namespace

void StickerPreview::UpdateData(int packAmount, const CollectablesModel::CardPack& cardPack,
                                bool isBonusPack) {
  const std::string title = TranslatePlural(LongPackAmountLocTag, packAmount);
  titleText_->SetText((isBonusPack ? "+" : "") + title);
  stickerPackImage_->SetSprite(goodAssetProvider_->GetPackSprite(cardPack.type));
  explanationText_->SetText(Extension::FormatWith(Translate(PackExplanationLocTag), cardPack.cardsCount,
                                                  GetGoldenStarSprite(StarsOf(cardPack.type))) +
                            PromiseOf(cardPack));
}

// A kind that the album doesn't know has nothing to tell.
void PopupStickerPackInfo::Fill(const StickerPackInfoData& data) {
  std::vector<std::pair<int, CollectablesModel::CardPack>> rows;
  const Collectables* album = Album::Configured();
  for (const auto& [kind, count] : data.packs) {
    if (!album) break;
    const auto& known = album->overallRewardPacks;
    const auto pack = std::ranges::find(known, kind, &CollectablesModel::CardPack::type);
    if (pack != known.end()) rows.emplace_back(count, *pack);
  }
  bool isBonusPack = false;
  list_->Show(rows, [&](const auto& pack, SceneObject& row) {
    row.Get<StickerPreview>()->UpdateData(pack.first, pack.second, std::exchange(isBonusPack, true));
  });
}

void ShowStickerPackInfo(const Bundle& bundle) {
  if (bundle.cardPacks.empty() || HasInvalidCardPackItem(bundle)) return;
  const auto data = std::make_shared<StickerPackInfoData>();
  data->packs = bundle.cardPacks;
  PopupManager::Instance().ShowPopup<PopupStickerPackInfo>(data);
}

}  // namespace Quorvel
