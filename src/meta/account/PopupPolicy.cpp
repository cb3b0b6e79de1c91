#include "meta/account/PopupPolicy.h"

#include "engine/Engine.h"
#include "engine/platform/Device.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/UserDataBehaviour.h"
#include "player/UserSettings.h"
#include "presentation/flow/ShowAndWait.h"

namespace Quorvel {

COMPONENT(PopupPolicy, PopupBase, FIELDS(), METHODS(OnAccept, OnToS, OnPrivacy))

bool PopupPolicy::IsNeeded(const PolicyConfig& policy, const UserSettings& settings) {
  if (policy.privacy.url.empty() || policy.tos.url.empty()) return false;
  return settings.LastAcknowledgedPrivacy.Value() < policy.privacy.versionId ||
         settings.LastAcknowledgedToS.Value() < policy.tos.versionId;
}

Routine PopupPolicy::ShowIfNew() {
  const auto* config = Engine::Current().FindFirst<GameConfigBehaviour>(true);
  const auto* player = Engine::Current().FindFirst<UserDataBehaviour>(true);
  if (!config || !player) co_return;
  auto data = std::make_shared<PolicyData>();
  data->policy = config->GameConfiguration()->policyConfig;
  if (IsNeeded(data->policy, player->Settings())) co_yield ShowAndWait<PopupPolicy>(data);
}

void PopupPolicy::OnAccept() {
  const auto* data = DataAs<PolicyData>();
  if (!data || !MayClose()) return;
  if (auto* player = GetEngine().FindFirst<UserDataBehaviour>(true)) {
    player->Settings().LastAcknowledgedToS.SetValue(data->policy.tos.versionId);
    player->Settings().LastAcknowledgedPrivacy.SetValue(data->policy.privacy.versionId);
  }
  PopupBase::OnCloseButtonClicked();
}

void PopupPolicy::OnToS() {
  if (const auto* data = DataAs<PolicyData>()) GetEngine().System<Device>().OpenAddress(data->policy.tos.url);
}

void PopupPolicy::OnPrivacy() {
  if (const auto* data = DataAs<PolicyData>())
    GetEngine().System<Device>().OpenAddress(data->policy.privacy.url);
}

}  // namespace Quorvel
