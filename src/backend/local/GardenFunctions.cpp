#include "backend/local/GardenFunctions.h"

#include "backend/local/LocalBackend.h"
#include "backend/local/LocalWorld.h"
#include "base/Clock.h"

namespace Quorvel {
namespace {

constexpr std::int64_t cooldown = 4 * LocalWorld::Hour;  // as the game's configuration has it

Json ClaimRefillReward(const Json&, const LocalPlayer& player) {
  Json* known = player.Data.Find("garden");
  Json& garden = known ? *known : player.Data.Set("garden");
  const std::int64_t now = Clock::UtcNow(), end = std::as_const(garden)["end"].Int();
  const bool isRipe = now >= end || end > now + cooldown;  // a clock that was wrong locks nobody out
  if (isRipe) {
    garden.Set("end", now + cooldown);
    garden.Set("claims", std::as_const(garden)["claims"].Int() + 1);
  }
  Json result;
  result.Set("operationSucceeded", isRipe);
  result.Set("timeUntilClaimable", std::as_const(garden)["end"].Int() - now);
  result.Set("lastClaimedId", std::as_const(garden)["claims"].Int());
  return LocalBackend::Answer(std::move(result));
}

}  // namespace

Json GardenOf(const LocalPlayer& player) {
  Json garden = Json::MakeObject();
  if (const std::int64_t end = std::as_const(player.Data)["garden"]["end"].Int())
    garden.Set("refillRewardEndTimestamp", end);
  return garden;
}

void OfferGardenFunctions(LocalBackend& backend) { backend.Offer("ClaimRefillReward", ClaimRefillReward); }

}  // namespace Quorvel
