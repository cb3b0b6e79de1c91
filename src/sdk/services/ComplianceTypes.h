#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/Json.h"
#include "base/OrderedMap.h"

// The player's age and what he agreed to, and what follows for features. Names are stored and sent.
namespace Kelvora {

enum class AgeClass { UnknownAge, Adult, Teen, Child };
enum class AgeAction { DoNothing, ShowAgeGate, UpdateAge };
enum class ComplianceOption { DataSharing };
enum class ComplianceStatus { OptIn, OptOut };
enum class PermissionValue { Restricted, Conditional, Permitted };
enum class PermissionName {
  SocialNetworks,
  EmailCampaigns,
  FirstPartyEmailLogin,
  BehavioralMarketingAdvertising,
  PushNotifications,
  PromotionalLanguage,
  Chat,
  ClubsTeams,
  ShowIdfaConsent,
  ShowCmp
};

struct ComplianceState {
  Quorvel::OrderedMap<Kelvora::ComplianceOption, PermissionValue> ComplianceStatus;
  Kelvora::AgeClass PendingClassAge{};  // to apply when Action is UpdateAge
  std::optional<std::string> CountryCode;
  std::optional<std::int64_t> Timestamp;  // of the last change of age
  AgeAction Action{};
  Kelvora::AgeClass AgeClass{}, PreviousAgeClass{};
  std::optional<std::string> DeviceId, CoppaId;

  bool UnderAge() const {
    return AgeClass == Kelvora::AgeClass::Teen || AgeClass == Kelvora::AgeClass::Child;
  }
};

class ICompliancePersist {
 public:
  virtual ~ICompliancePersist() = default;
  virtual bool Store(const ComplianceState& state) = 0;  // whether it is kept
  virtual std::optional<ComplianceState> Retrieve() const = 0;
  virtual void Clear() = 0;
};

class MemoryCompliancePersister : public ICompliancePersist {
 public:
  bool Store(const ComplianceState& state) override {
    state_ = state;
    return true;
  }
  std::optional<ComplianceState> Retrieve() const override { return state_; }
  void Clear() override { state_.reset(); }

 private:
  std::optional<ComplianceState> state_;
};

// Keeps the state in "compliance.json". When it is made it takes over what two older libraries left, once.
class CompliancePersist : public ICompliancePersist {
 public:
  // `dataFolder` is the one of all service libraries, `persistentFolder` that of the program.
  CompliancePersist(const std::filesystem::path& dataFolder, const std::filesystem::path& persistentFolder);
  bool Store(const ComplianceState& state) override;
  std::optional<ComplianceState> Retrieve() const override;
  void Clear() override;

 private:
  using Reader = std::optional<ComplianceState> (*)(const std::string& text);
  // Removed only once its state is safe here. One that can't be read stays for the next start.
  void TakeOver(const std::filesystem::path& file, Reader read);

  std::filesystem::path file_;
};

// From which age a player counts as what in a country, and whether he is asked.
struct Ages {
  std::vector<std::string> countries;  // none: all others
  bool ageGate = true;
  std::optional<std::int32_t> adult, teen;
};

class AgeMapper {
 public:
  explicit AgeMapper(const Quorvel::Json& rules);  // throws std::invalid_argument for rules that contradict
  Ages ForCountry(const std::string& code) const;
  std::vector<std::string> CountryCodes() const;  // those with rules of their own, sorted

 private:
  Ages default_;
  std::map<std::string, Ages> countries_;
};

// What each age and each choice allows.
struct PermissionData {
  Quorvel::OrderedMap<AgeClass, PermissionValue> ageGate;
  Quorvel::OrderedMap<ComplianceOption, PermissionValue> compliance;
};
struct Permission {
  PermissionValue child{}, teen{}, adult{};
};
class Permissions {
 public:
  Permissions();  // the library's own table, for applications that bring none
  explicit Permissions(const Quorvel::Json& table);
  // `unsaid` is the answer where the table has none.
  PermissionValue Check(PermissionName name, AgeClass ageClass, PermissionValue unsaid) const;
  PermissionValue Check(PermissionName name, ComplianceOption option, PermissionValue unsaid) const;

 private:
  Quorvel::OrderedMap<PermissionName, PermissionData> table_;
};

}  // namespace Kelvora
