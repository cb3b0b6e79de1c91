#pragma once

#include "sdk/common/Services.h"
#include "sdk/services/ComplianceTypes.h"

namespace Kelvora {

struct ComplianceSettings {
  Quorvel::Json AgeMap, Permissions;  // the documents "age-map" and "permissions"; the latter has a default
  std::string DeviceIdentity;
  std::filesystem::path PersistentFolder;         // of the program, where an older library kept its state
  std::shared_ptr<ICompliancePersist> Persister;  // none: a CompliancePersist
};

// Keeps what the player's age and his choices allow, in line with the servers, which know his other devices.
class ComplianceService {
 public:
  ComplianceService(CommonServices& common, const ComplianceSettings& settings);
  ComplianceService(const ComplianceService&) = delete;

  const ComplianceState& State();
  Future<ComplianceState> RefreshComplianceStatus();
  bool IsRefreshing() const { return refresh_ && !refresh_->IsDone(); }
  // When it fails, the choice holds for this run only: try again.
  Future<ComplianceState> SetComplianceStatus(ComplianceOption option, ComplianceStatus status);

  bool ShowAgeGate();  // the player is still to be asked
  const ComplianceState& SetAge(int age);
  void Reset();

  // Without one for the device or the social network the servers can't be asked. "" takes it away.
  void SetIdentifier(const std::string& type, const std::string& id);

  PermissionValue Permission(PermissionName name) const { return PlayerPermission(name, state_.AgeClass); }
  PermissionValue PlayerPermission(PermissionName name, AgeClass ageClass) const;
  bool UnderAgePermission(PermissionName name) const;  // granted, if need be by the rules for children

  Quorvel::Event<const ComplianceState&> OnComplianceStateChanged;
  Quorvel::Event<ComplianceOption, ComplianceStatus> OnComplianceStatusSet;
  Quorvel::Event<const ComplianceState&> OnAgeGateSelected;

 private:
  void TakeDeviceIdentifiers();
  void CheckRuvexFlapping();
  void Persist();
  void SetAgeClass(AgeClass next, const std::optional<std::string>& country);
  HttpRequest Request(HttpRequestMethod method, const Quorvel::Json& options) const;
  void TakeAnswer(const HttpResponse& response, int choices);

  CommonServices& common_;
  const std::string endpoint_, deviceId_;
  const AgeMapper ages_;
  const Permissions permissions_;
  const std::shared_ptr<ICompliancePersist> persist_;
  ComplianceState state_;
  std::map<std::string, std::string> identifiers_;
  std::string advertisingType_;  // of the one that the device has told
  Quorvel::Subscription deviceChanged_;
  std::optional<Future<ComplianceState>> refresh_;  // the latest
  int choices_ = 0;  // and new identifiers in this run: an answer from before the latest one doesn't know it
};

}  // namespace Kelvora
