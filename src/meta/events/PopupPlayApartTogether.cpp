#include "meta/events/PopupPlayApartTogether.h"

#include "commands/CommandBehaviour.h"
#include "core/extension/DateTimeExtension.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "meta/events/PlayApartSetting.h"
#include "meta/events/PlayApartTogether.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"
#include "presentation/popups/InThisShow.h"

namespace Quorvel {

COMPONENT(PopupPlayApartTogether, PopupBase, FIELDS(timeLeftText_, explanationText_, statusText_))

void PopupPlayApartTogether::OnWake() {
  ended_ = timeLeftText_->Ended.Subscribe([this] {
    const auto close = InThisShow(*this, [this] { OnCloseButtonClicked(); });
    Commands::RunOn(Commands::DelayedAction(10, close), *this);
  });
}

void PopupPlayApartTogether::SetData(const PopupData& popupData) {
  PopupBase::SetData(popupData);
  // It is announced before it starts.
  const PlayApartSetting& setting = *Lookups::Progress().PlayApart;
  const ParsedQuorvelEvents* events = Service<ParsedQuorvelEvents>::Get();
  const auto event = events ? events->GetCurrentEvent<PlayApartTogether>(setting) : nullptr;
  if (!event) return OnCloseButtonClicked();
  const auto end = Extension::ToValidDateTime(setting.GetEndTimestamp(*event, true));
  timeLeftText_->Object().SetActive(end.has_value());
  timeLeftText_->SetEnd(end, Translate("events_timeLeft"));
  explanationText_->SetText(Extension::FormatWith(Translate("playApartTogether_explanation"),
                                                  event->freeplayTimeoutInSeconds / 60, event->maxFreeplays));
  statusText_->SetText(TranslatePlural("playApartTogether_maxStatus", event->maxFreeplays - 1));
  const bool isFull = DataAs<PlayApartFromContainer>() &&
                      Lookups::Wallet().CountOf(GoodTypes::FreePlay) >= event->maxFreeplays;
  statusText_->Object().SetActive(isFull);
  explanationText_->Object().SetActive(!isFull);
}

void PopupPlayApartTogether::OnCloseButtonClicked() {
  if (!MayClose()) return;
  timeLeftText_->SetEnd({});
  PopupBase::OnCloseButtonClicked();
}

}  // namespace Quorvel
