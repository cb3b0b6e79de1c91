#include "app/ServiceLibraries.h"

#include "backend/CredentialsObject.h"
#include "backend/DeploymentSettings.h"
#include "backend/JsonCredentials.h"
#include "backend/Network.h"
#include "core/AppVersion.h"
#include "core/services/TextResources.h"
#include "engine/Engine.h"
#include "engine/platform/Device.h"
#include "framework/DataFramework.h"
#include "sdk/common/Services.h"

namespace Quorvel {
namespace {

Kelvora::DeviceFacts FactsOf(Device& device) {
  const Device::Facts& facts = device.GetFacts();
  return {.ApplicationVersion = std::string(AppVersion()),
          .DeviceModel = facts.Model,
          .DeviceFamily = facts.Family,
          .OsVersion = facts.OperatingSystem,
          .Locale = facts.Locale,
          .DataFolder = device.DataFolder(),
          .CacheFolder = device.CacheFolder(),
          .IsReachable = [&device] { return device.Reach() != Reachability::None; },
          .ReadSettings = [](const std::string& key) -> std::optional<std::string> {
            ITextResources* texts = Service<ITextResources>::Get();
            return texts ? texts->LoadText("kl-settings/" + key) : std::nullopt;
          }};
}

}  // namespace

COMPONENT(ServiceLibraries, Component)

ServiceLibraries::ServiceLibraries() = default;
ServiceLibraries::~ServiceLibraries() = default;

void ServiceLibraries::OnWake() {
  const Kelvora::DeviceFacts facts = FactsOf(GetEngine().System<Device>());
  const std::string& package = DeploymentSettings::Get().PackageIdentifier;
  auto settings = Kelvora::CommonSettings::Create(package.empty() ? "dusk-garden" : package, facts);
  settings.AnalyticsGameName = settings.QzGameId;
  // Choices and identifiers of test builds must not reach the services of real players.
  const bool isProduction =
      DataFramework::Instance()->CredentialsObject().Data().Deployment() == DeploymentStage::Production;
  settings.RuntimeEnvironment =
      isProduction ? Kelvora::RuntimeEnvironment::Production : Kelvora::RuntimeEnvironment::Staging;
  common_ = std::make_unique<Kelvora::CommonServices>(facts, Network::Current().Web(), std::move(settings));
}

void ServiceLibraries::OnFrame() { common_->Main.Frame(); }

void ServiceLibraries::OnPause(bool isPaused) {
  if (isPaused) {
    common_->Main.Pause();
  } else {
    common_->Main.Resume();
  }
}

}  // namespace Quorvel
