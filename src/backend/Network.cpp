#include "backend/Network.h"

#include "backend/CloudFrontRequest.h"
#include "backend/local/ClubFunctions.h"
#include "backend/local/GardenFunctions.h"
#include "backend/local/InboxFunctions.h"
#include "backend/local/LocalAccounts.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/LocalCollector.h"
#include "backend/local/PlayerFunctions.h"
#include "backend/local/RankingFunctions.h"
#include "backend/local/ReferralFunctions.h"
#include "backend/local/ShopFunctions.h"
#include "backend/PictureDownloads.h"
#include "base/WebClient.h"
#include "base/WebInProcess.h"
#include "core/services/PreferenceStore.h"
#include "engine/platform/Device.h"
#include "sdk/services/RuvexService.h"

namespace Quorvel {

namespace {

std::filesystem::path StateFile(Engine& engine, const char* name) {
  const std::filesystem::path& folder = engine.System<Device>().DataFolder();
  return folder.empty() ? folder : folder / name;
}

// "DE" of "de-DE".
std::string CountryOf(std::string_view locale) {
  const std::size_t begin = locale.find('-');
  return std::string(begin == std::string_view::npos ? "" : locale.substr(begin + 1));
}

Kelvora::PreferenceAccess StoredPreferences() {
  return {.Get = [](const std::string& key) {
    const IPreferenceStore* store = Service<IPreferenceStore>::Get();
    return store ? store->GetString(key) : std::nullopt;
  }};
}

// The store of the identity that the maker's games on a device share: whoever knows one provides it as
// Service<Kelvora::RuvexNative>.
struct SharedIdentity final : Kelvora::RuvexNative {
  using Provided = Service<Kelvora::RuvexNative>;
  std::optional<std::string> GetRuvex() override {
    return Provided::Get() ? Provided::Get()->GetRuvex() : std::nullopt;
  }
  void PutRuvex(const std::optional<std::string>& ruvex) override {
    if (Provided::Get()) Provided::Get()->PutRuvex(ruvex);
  }
  std::string GenerateRuvex() override {
    return Provided::Get() ? Provided::Get()->GenerateRuvex() : RuvexNative::GenerateRuvex();
  }
};

}  // namespace

Network::Network(Engine& engine)
    : engine_(engine),
      web_(std::make_unique<WebInProcess>(std::make_unique<WebClient>())),
      local_(std::make_unique<LocalBackend>(*web_, StateFile(engine, "localBackend.json"))),
      accounts_(std::make_unique<LocalAccounts>(*web_, StateFile(engine, "localAccounts.json"))),
      collector_(std::make_unique<LocalCollector>(*web_)),
      pictures_(std::make_unique<PictureDownloads>(*web_)) {
  web_->IsOver = [&engine] { return engine.IsQuitting(); };
  OfferPlayerFunctions(*local_, CountryOf(engine.System<Device>().GetFacts().Locale));
  OfferShopFunctions(*local_);
  OfferClubFunctions(*local_);
  OfferRankingFunctions(*local_);
  OfferReferralFunctions(*local_);
  OfferInboxFunctions(*local_);
  OfferGardenFunctions(*local_);
  local_->ContentFolder = engine.Options().Packed / "levels";
  Kelvora::RuvexService::Init(engine.System<Device>().DataFolder(),
                              std::make_shared<Kelvora::PrefsRuvexPersister>(StoredPreferences()),
                              std::make_unique<SharedIdentity>());
}
Network::~Network() = default;

IWeb& Network::Web() { return *web_; }

bool Network::IsReachable(const std::string& address) const {
  const auto server = WebAddress::Parse(address);
  return (server && (WebInProcess::IsLocal(server->Host) || server->IsThisMachine())) ||
         engine_.System<Device>().Reach() != Reachability::None;
}

void Network::Step(double deltaTime) {
  web_->Frame();
  pictures_->Frame();
  if (running_.empty()) return;
  // Time during which no frames ran doesn't count: the program may have slept.
  const double frame = std::min(deltaTime, engine_.LongestStep);
  const auto running = std::exchange(running_, {});  // handlers may send others
  for (const auto& request : running) {
    if (engine_.IsQuitting() || !request->Update(frame)) running_.push_back(request);
  }
}

}  // namespace Quorvel
