#include "backend/local/LocalAccounts.h"

#include "base/Base64.h"
#include "base/Clock.h"
#include "base/Crypto.h"

namespace Quorvel {
namespace {

constexpr std::int64_t accessTokenSeconds = 3'600, refreshTokenSeconds = 30 * 86'400;

WebAnswer Ok(const Json& body) { return {.Status = 200, .Body = body.Write()}; }

std::string Segment(const std::string& text) {
  std::string segment = Base64::Encode(text);
  std::erase(segment, '=');
  std::ranges::replace(segment, '+', '-');
  std::ranges::replace(segment, '/', '_');
  return segment;
}

// A token as real servers give it, signed with a key that protects nothing.
std::string Token(const std::string& player, const std::string& device, std::int64_t seconds) {
  Json claims;
  claims.Set("iss", "local");
  claims.Set("sub", player);
  claims.Set("exp", Clock::UtcNow() / 1'000 + seconds);
  if (!device.empty()) claims.Set("ruvexs").Add(device);
  const std::string content = Segment(R"({"alg":"HS256","typ":"JWT"})") + "." + Segment(claims.Write());
  return content + "." + Segment(Crypto::HmacSha256("local", content));
}

// Whose token it is; "" for none.
std::string PlayerOf(const std::string& token) {
  const std::size_t first = token.find('.'), second = token.find('.', first + 1);
  if (second == std::string::npos) return {};
  std::string segment = token.substr(first + 1, second - first - 1);
  std::ranges::replace(segment, '-', '+');
  std::ranges::replace(segment, '_', '/');
  segment.append((4 - segment.size() % 4) % 4, '=');
  const auto claims = Json::Parse(Base64::Decode(segment).value_or(""));
  return claims ? (*claims)["sub"].Text() : "";
}

std::string Bearer(const WebRequest& request) {
  const auto header = request.Headers.find("Authorization");
  return header != request.Headers.end() && header->second.starts_with("Bearer ") ? header->second.substr(7)
                                                                                  : "";
}

}  // namespace

LocalAccounts::LocalAccounts(WebInProcess& web, std::filesystem::path file) : store_(std::move(file)) {
  web.Serve("auth.local", [this](const WebRequest& request, const WebAddress& address, const auto& reply) {
    reply(Auth(request, address.Path));
  });
  web.Serve("text-filter.local", [](const WebRequest& request, const WebAddress&, const auto& reply) {
    Json answer;
    answer.Set("result", "Valid");
    reply(PlayerOf(Bearer(request)).empty() ? WebAnswer{.Status = 403} : Ok(answer));
  });
  web.Serve("ccpa.local", [](const WebRequest&, const WebAddress&, const auto& reply) {
    Json answer;
    answer.Set("showAds", true);
    reply(Ok(answer));
  });
  for (const char* host : {"compliance-main-stg.local", "compliance-main-prd.local"}) {
    web.Serve(host, [this](const WebRequest& request, const WebAddress& address, const auto& reply) {
      reply(Compliance(request, address.Path));
    });
  }
}

WebAnswer LocalAccounts::Auth(const WebRequest& request, const std::string& path) const {
  const auto body = Json::Parse(request.Body);
  if (!body) return {.Status = 400};
  Json answer;
  if (path.ends_with("/login")) {
    const std::string& device = (*body)["deviceId"].Text();
    if (device.empty()) return {.Status = 400};
    const std::string player = "guest-" + Crypto::Hex(Crypto::Md5(device));
    answer.Set("accessToken", Token(player, "", accessTokenSeconds));
    answer.Set("refreshToken", Token(player, "", refreshTokenSeconds));
    return Ok(answer);
  }
  const std::string player =
      PlayerOf(path.ends_with("/refresh") ? (*body)["refreshToken"].Text() : Bearer(request));
  if (player.empty()) return {.Status = 401};
  if (path.ends_with("/link")) answer.Set("result", "LINKED");
  answer.Set("accessToken", Token(player, (*body)["deviceId"].Text(), accessTokenSeconds));
  return Ok(answer);
}

// Nobody objected until he does.
WebAnswer LocalAccounts::Compliance(const WebRequest& request, const std::string& path) {
  if (request.Method == "PUT") {
    const auto body = Json::Parse(request.Body);
    if (!body || !(*body)["options"].IsObject()) return {.Status = 400};
    store_.Content.Set(path, (*body)["options"]);
    store_.Save();
  }
  Json options = store_.Content[path];
  if (options.IsNull()) options.Set("DataSharing", true);
  Json answer;
  answer.Set("options", options);
  return Ok(answer);
}

}  // namespace Quorvel
