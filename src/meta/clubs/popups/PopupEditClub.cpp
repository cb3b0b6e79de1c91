#include "meta/clubs/popups/PopupEditClub.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"
#include "analytics/records/GameRecords.h"
#include "backend/TextFilter.h"
#include "base/Text.h"
#include "base/Utf8.h"
#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "engine/ui/UiInputField.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/clubs/ClubCalls.h"
#include "meta/clubs/ClubFields.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/clubs/popups/PopupClubBadgeSelection.h"
#include "meta/clubs/popups/PopupClubInfo.h"
#include "meta/players/ClubBadge.h"
#include "meta/triggers/TriggerManager.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserSettings.h"
#include "presentation/flow/WaitFor.h"
#include "presentation/popups/InThisShow.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(UpdateClubBehaviour, Component,
          FIELDS(clubNameInputField_, descriptionInputField_, requiredLevelInputField_, acceptButton_,
                 buttonCostText_, teamTypeInputBehaviour_, regionInputBehaviour_, clubBadge_),
          METHODS(OnBadgeButtonPressed))
COMPONENT(PopupEditClub, PopupBase, FIELDS(updateClubBehaviour_))

namespace {

// Another device's game may have come since the tap, with less gold.
void Pay(bool isCreate, int costs) {
  const char* product = isCreate ? "ClubCreate" : "ClubUpdate";
  auto record = GrantRecord(product, "Clubs", GrantAction::BuyWithGameCurrency);
  record->SetProductId(product);
  Lookups::Wallet().UpdateVirtualGoods(
      std::move(record), Goods(),
      {isCreate ? ImmediateGoodTypes::ClubCreate : ImmediateGoodTypes::ClubUpdate},
      Goods{{GoodTypes::Gold, std::min(costs, std::max(Lookups::Wallet().CountOf(GoodTypes::Gold), 0))}});
}

}  // namespace

void UpdateClubBehaviour::OnWake() {
  ClubFields::Clean(*clubNameInputField_, ClubFields::OneLine);
  ClubFields::Clean(*descriptionInputField_, Extension::RemoveEmojis);
  ClubFields::LimitToLevelNumber(*requiredLevelInputField_);
  clubNameInputField_->TextChanged.SubscribeForever(
      [this](const std::string&) { CheckAndChangeAcceptButtonState(); });
  acceptButton_->SetYieldListener([this] {
    const ClubData club = Read();
    const int costs = !isCreate_ && club == before_ ? 0 : costs_;
    return Accept(Object().GetAbove<PopupBase>(), club, isCreate_, costs, successCallback_);
  });
}

void UpdateClubBehaviour::CheckAndChangeAcceptButtonState() {
  const std::string& name = clubNameInputField_->Text();
  acceptButton_->SetInteractable(Utf8::Length(name) >= ShortestName && !Extension::IsInvisible(name));
}

void UpdateClubBehaviour::UpdateContent(const std::optional<ClubData>& clubData, OnSuccess onSuccess) {
  successCallback_ = std::move(onSuccess);
  isCreate_ = !clubData;
  teamTypeInput_.emplace(*teamTypeInputBehaviour_, Translate(ClosedLocTag), Translate(OpenLocTag));
  teamTypeInput_->SetIndex(!clubData || clubData->clubIsPublic ? 1 : 0);
  regionInput_.emplace(*regionInputBehaviour_, RegionNames());
  regionInput_->SetIndex(clubData ? static_cast<int>(clubData->clubRegion) : 0);
  UpdateSelectedBadge(clubData ? clubData->clubBadgeId : 0);
  if (clubData) {
    clubNameInputField_->SetText(clubData->clubName);
    descriptionInputField_->SetText(clubData->clubMotto);
    requiredLevelInputField_->SetText(fmt::format("{}", clubData->clubMinLevelIndex + 1));
  }
  const UserInterface::Club& prices = Lookups::Configuration()->userInterface.club;
  costs_ = isCreate_ ? prices.createClubCosts : prices.updateClubCosts;
  acceptButton_->SetText(Translate(isCreate_ ? CreateLocTag : UpdateLocTag));
  buttonCostText_->SetText(Extension::AsGoldCoinString(costs_));
  before_ = Read();
  CheckAndChangeAcceptButtonState();
}

void UpdateClubBehaviour::UpdateSelectedBadge(int badgeId) {
  badgeId_ = badgeId;
  clubBadge_->SetBadge(badgeId);
}

void UpdateClubBehaviour::OnBadgeButtonPressed() {
  auto data = std::make_shared<ClubBadgeSelectionData>();
  data->badgeId = badgeId_;
  data->OnChosen = [self = Handle<UpdateClubBehaviour>(this)](int badgeId) {
    if (self) self->UpdateSelectedBadge(badgeId);
  };
  PopupManager::Instance().ShowPopup<PopupClubBadgeSelection>(data);
}

// A typed 0 lets everybody in, an empty field whoever has won no level yet.
ClubData UpdateClubBehaviour::Read() const {
  ClubData club{.clubName = ClubFields::OneLine(clubNameInputField_->Text()),
                .clubBadgeId = badgeId_,
                .clubIsPublic = teamTypeInput_->Value(),
                .clubRegion = static_cast<ClubRegion>(regionInput_->CurrentIndex())};
  const std::string motto = Extension::RemoveEmojis(descriptionInputField_->Text());
  if (!IsBlank(motto)) club.clubMotto = motto;
  if (!IsBlank(requiredLevelInputField_->Text()))
    club.clubMinLevelIndex = ClubFields::LevelNumberIn(*requiredLevelInputField_) - 1;
  return club;
}

// The form may be gone by the time of an answer.
Routine UpdateClubBehaviour::Accept(Handle<PopupBase> popup, ClubData club, bool isCreate, int costs,
                                    OnSuccess onSuccess) {
  if (Lookups::Wallet().CountOf(GoodTypes::Gold) < costs) {
    DataFramework::Instance()->TriggerManager().ShowShopPopup(
        isCreate ? PopupShopReason::ClubCreationFee : PopupShopReason::ClubUpdateFee, {},
        {.closeOnPurchase = true});
    co_return;
  }
  // Else he could spend the gold elsewhere before the servers have agreed.
  const auto held = std::make_shared<Busy>(popup ? popup->HoldOpen() : Busy());
  for (const auto& [kind, text] : {std::pair{TextFilter::Kind::ClubName, club.clubName},
                                   std::pair{TextFilter::Kind::ClubDescription, club.clubMotto}}) {
    if (text.empty()) continue;
    const Answer<TextFilter::Answer> checked;
    TextFilter::Check(kind, text, [checked](TextFilter::Answer answer) { checked.Give(answer); });
    co_yield WaitFor(checked, 20);
    if (!checked.HasCome() || !*checked.Get()) co_return;
    if (**checked.Get() != TextFilter::Result::Valid) {
      ClubErrors::ShowError(Translate("lambdaError925"));
      co_return;
    }
  }
  const auto onResult = [=, open = std::weak_ptr(held)](const OwnClub& updated) {
    if (const auto popupOpen = open.lock()) popupOpen->End();
    if (!updated) return;
    Pay(isCreate, costs);
    if (isCreate) {
      Lookups::Analytics().FireClubCreated(ClubRecord(updated->clubId), AnalyticsFireMode::Instant);
    }
    Lookups::Club().HandleNewUsersClub(updated);
    if (onSuccess) onSuccess(*updated);
  };
  AWSCognitoLambda& servers = Lookups::Servers();
  const auto handlers = ClubHandlers<const OwnClub&>(onResult);
  co_yield CloudFrountRequestExtension::Wait(isCreate ? servers.CreateClub(club, handlers)
                                                      : servers.UpdateClub(club, handlers));
}

void PopupEditClub::Fill(const EditClubPopupData& data) {
  const auto close = InThisShow(*this, [this] { OnCloseButtonClicked(); });
  updateClubBehaviour_->UpdateContent(
      data.clubData, [close, onSuccess = data.updateClubPU](const BasicClubProfile& updated) {
        if (onSuccess) onSuccess(updated);
        close();
      });
}

}  // namespace Quorvel
