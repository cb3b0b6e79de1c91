#include "meta/clubs/popups/PopupClubJoinRequest.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/AccountRecords.h"
#include "base/Text.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "engine/ui/UiInputField.h"
#include "meta/clubs/ClubCalls.h"
#include "meta/clubs/ClubFields.h"
#include "meta/clubs/ClubRows.h"
#include "meta/clubs/ClubSettings.h"
#include "player/Lookups.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/popups/MessagePopups.h"

namespace Quorvel {

COMPONENT(PopupClubJoinRequest, PopupBase, FIELDS(clubInfoItem_, messageField_, acceptButton_))

void PopupClubJoinRequest::OnWake() {
  ClubFields::Clean(*messageField_, Extension::RemoveEmojis);
  acceptButton_->SetYieldListener([this] { return Send(this, clubId_, messageField_->Text()); });
}

void PopupClubJoinRequest::Fill(const ClubJoinRequestPopupData& data) {
  clubId_ = data.clubProfile.clubId;
  clubInfoItem_->SetClubProfile(data.clubProfile, ClubInfoItem::Line::None, false);
  messageField_->SetText(Translate(DefaultMessageLocTag));
}

Routine PopupClubJoinRequest::Send(Handle<PopupClubJoinRequest> self, std::string clubId,
                                   std::string message) {
  const int show = self->ShowNumber();
  const bool isDefault = message == Translate(DefaultMessageLocTag);
  if (IsBlank(message)) message.clear();
  const Answer<bool> isSent;
  co_yield CloudFrountRequestExtension::Wait(Lookups::Servers().RequestInvite(
      clubId, message, isDefault,
      ClubHandlers<const ClubInviteRequest&>([isSent](const ClubInviteRequest&) { isSent.Give(true); })));
  if (!isSent.HasCome()) co_return;
  Lookups::Club().JoinRequestSent.Raise(clubId);
  Lookups::Analytics().FireClubJoinRequestSent(ClubRecord(clubId), AnalyticsFireMode::Instant);
  auto sent = std::make_shared<MessageData>();
  sent->messageText = Translate(InviteSentLocTag);
  co_yield ShowAndWait<PopupMessage>(sent);
  if (self && self->ShowNumber() == show) self->OnCloseButtonClicked();
}

}  // namespace Quorvel
