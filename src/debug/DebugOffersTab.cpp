/*
 * Lists the configured offers as rows and forces them on or off in the player's saved settings.
 * Rows are made from the manager's offers and kept by key until the configuration is replaced; in
 * between, a refresh only reads the settings again. Activate takes an offer through assignment,
 * availability and start, shows it, and closes the menu, while ending goes through the tab so that
 * the right row is refreshed.
 */
#include "debug/DebugOffersTab.h"

#include "debug/DebugMenu.h"
#include "debug/SegmentReport.h"
#include "debug/TriggerItemReport.h"
#include "framework/DataFramework.h"
#include "meta/economy/offers/OffersManager.h"
#include "meta/triggers/TriggerManager.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"
#include "player/UserSettings.h"

namespace Quorvel {
namespace {

OffersSetting& Saved() { return *Lookups::UserData().Settings().Offers; }
OffersManager& Offers() { return DataFramework::Instance()->TriggerManager().Offers(); }

}  // namespace

void DebugOffersTab::Refresh() {
  // Another configuration object means other offers, so rows that hold the old ones can't be kept.
  if (configuration_ != Lookups::Configuration()) MakeRows();
  for (const auto& [key, row] : generatedOffers_) row->Refresh();
}

void DebugOffersTab::MakeRows() {
  for (const auto& [key, row] : generatedOffers_) row->Object().Destroy();
  generatedOffers_.clear();
  configuration_ = Lookups::Configuration();
  for (const auto& offer : Offers().ItemsSource()) {
    auto* row = debugOfferInfoTemplate_->Instantiate(offerInfoParent_.Get()).Get<DebugOfferInfo>();
    // Init must come before the first Refresh, which reads the offer that it stores.
    row->Init(offer, *this);
    generatedOffers_[offer->Key()] = row;
  }
}

void DebugOffersTab::Deactivate(const QuorvelOffer& offer) {
  // Item is given the offer and finds its saved setting; the offer's configuration stays untouched
  // and it can be activated again.
  Saved().Item(offer).Reset();
  Offers().EndItems();  // and lets go of its pictures
  // Only this offer's row is refreshed, and none if its key isn't among the rows.
  if (const auto row = generatedOffers_.find(offer.Key()); row != generatedOffers_.end())
    row->second->Refresh();
}

void DebugOffersTab::DeactivateAll() {
  // Clears the settings of all offers at once, so all rows have to read theirs again.
  Saved().Reset();
  Refresh();
}

void DebugOffersTab::Close() {
  if (Menu()) Menu()->CloseDebugMenu();
}

void DebugOfferInfo::Init(std::shared_ptr<const QuorvelOffer> offer, DebugOffersTab& tab) {
  debugOffersTab_ = &tab;
  solitaireOffer_ = std::move(offer);
  // Taken from the member, as the parameter has been moved from and is empty by now.
  const QuorvelOffer& own = *solitaireOffer_;
  const Variants variants = VariantsOf(Offers().ItemsSource(), own, Saved());
  // Kept for Refresh, which doesn't look through the other variants again.
  isInactiveVariant_ = variants.HadOther;
  // Needs all three: other variants, a saved setting, and an earlier activation of this very
  // offer.
  const bool isChosen = variants.HasOthers && Saved().Has(own) && Saved().Item(own).ActivatedBefore();
  ShowName(fmt::format("{} {}{}", own.Key(), own.id, isChosen ? "\tActivated" : ""));
}

void DebugOfferInfo::Refresh() {
  const OfferSetting& setting = Saved().Item(*solitaireOffer_);
  ShowState(!isInactiveVariant_ && solitaireOffer_->FitsSegmentation(true),
            setting.IsActive(*solitaireOffer_), ExtraInfo(setting));
}

std::string DebugOfferInfo::ExtraInfo(const OfferSetting& setting) const {
  const QuorvelOffer& offer = *solitaireOffer_;
  std::string info = "Config:\n";
  if (isInactiveVariant_) info += "- Has other variant activated\n";
  // The type is optional and leaves its line blank when it is missing.
  info += fmt::format("- id: {}\n- variant id: {}\n- name: {}\n- type: {}\n", offer.numericId,
                      offer.variantId, offer.id, offer.type ? NameOf(*offer.type) : "");
  info += fmt::format("- bundleIds: {}\n- offerGroups: {}\n", ToJson(offer.bundleIds).Write(),
                      ToJson(offer.offerGroups).Write());
  info += fmt::format("Settings:\n- isActive: {}\n- isAssigned: {}\n- isAvailable: {}\n- goldFactor: {}\n",
                      setting.IsActive(offer), setting.IsAssigned(), setting.IsAvailable(),
                      setting.GoldFactor.Value());
  // The report of its runs and the segmentation follow the settings, so the text ends with why the
  // offer fits the player or not.
  return info + RunReport(offer, setting) + FillSegmentations(offer.segmentationId);
}

void DebugOfferInfo::Deactivate() { debugOffersTab_->Deactivate(*solitaireOffer_); }

void DebugOfferInfo::Activate() {
  const QuorvelOffer& offer = *solitaireOffer_;
  if (!offer.IsValid()) return Log::Error("Offer {} is not valid", offer.id);
  // Looks through all the offers, whether or not they have an icon, and ends the one it gets
  // before this offer starts. With none to end, the others stay as they are.
  if (const auto other = SecondThatRuns(Offers().ItemsSource(), offer, Saved()))
    debugOffersTab_->Deactivate(*other);
  OfferSetting& setting = Saved().Item(offer);
  // An offer that is already assigned or available keeps that state; only the missing steps are
  // made up for.
  if (!setting.IsAssigned()) setting.Assign(offer);
  if (!setting.IsAvailable()) setting.MakeAvailable(offer);
  // Before Activate, so the duration is there when the run begins.
  GiveDuration(offer);
  setting.Activate(offer, Placements::DebugMenu, "Forced");
  setting.UpdateConfigurable(offer);
  // Shown only after the setting is active and updated, as it is handed over together with the
  // offer.
  Offers().ShowOffer({solitaireOffer_, &setting}, Placements::DebugMenu);
  Refresh();
  debugOffersTab_->Close();
}

COMPONENT(DebugOffersTab, DebugMenuTab, FIELDS(debugOfferInfoTemplate_, offerInfoParent_),
          METHODS(DeactivateAll, OnDoNotFilterOffersChanged))
COMPONENT(DebugOfferInfo, BaseInfoItem)

}  // namespace Quorvel
