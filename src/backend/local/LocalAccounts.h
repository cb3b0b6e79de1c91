#pragma once

#include "backend/local/LocalStore.h"
#include "base/WebInProcess.h"

namespace Quorvel {

// Answers for the maker's services that know players: logins, texts, choices. They know everybody who asks,
// and remember his choices.
class LocalAccounts {
 public:
  LocalAccounts(WebInProcess& web, std::filesystem::path file);

 private:
  WebAnswer Auth(const WebRequest& request, const std::string& path) const;
  WebAnswer Compliance(const WebRequest& request, const std::string& path);

  LocalStore store_;
};

}  // namespace Quorvel
