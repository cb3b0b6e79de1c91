#include <gtest/gtest.h>

#include "backend/logins/AuthHelper.h"
#include "backend/privacy/ComplianceHelper.h"
#include "backend/TextFilter.h"
#include "sdk/services/ComplianceService.h"
#include "tests/kit/GameServices.h"

using namespace Quorvel;
using Kelvora::ComplianceOption, Kelvora::ComplianceStatus;

namespace {

struct PlayerServices : testing::Test, GameServices {
  PlayerServices() {
    Start();
    Step(60);
  }
  AuthHelper& Accounts() { return Kelvora::CommonServices::Current().Service<AuthHelper>(); }
  std::optional<TextFilter::Result> Check(const std::string& name) {
    std::optional<TextFilter::Result> result;
    TextFilter::CheckUserName(name, [&](TextFilter::Result answer) { result = answer; });
    for (int i = 0; i < 300 && !result; ++i) Step(1);
    return result;
  }
};

}  // namespace

TEST_F(PlayerServices, KnowTheGuestAndWhatHeAgreesToFromTheStart) {
  ASSERT_TRUE(Accounts().Auth().Player());
  EXPECT_TRUE(Accounts().Auth().Player()->Authenticated);
  EXPECT_EQ(Check("Ann"), TextFilter::Result::Valid);
  EXPECT_TRUE(ComplianceHelper::DataSharingEnabled());
  const auto said = ComplianceHelper::Service()->SetComplianceStatus(ComplianceOption::DataSharing,
                                                                     ComplianceStatus::OptOut);
  Step(30);
  EXPECT_TRUE(said.IsDone() && !said.Exception());
  EXPECT_FALSE(ComplianceHelper::DataSharingEnabled());
}

TEST_F(PlayerServices, ForgetAPlayerWhoDeletesHisAccount) {
  Accounts().LoginAsGuest();
  AuthHelper::ForgetPlayer();  // before the answer
  Accounts().LoginAsGuest();
  Step(180);
  EXPECT_FALSE(Accounts().Auth().Player());
}
