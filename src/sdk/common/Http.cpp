#include "sdk/common/Http.h"

#include <iconv.h>

#include "base/Base64.h"
#include "base/Random.h"
#include "base/Utf8.h"
#include "sdk/common/Log.h"
#include "sdk/common/more/StringCase.h"

namespace Kelvora {
namespace {

using Quorvel::Json;

constexpr std::array names{"GET", "POST", "PUT", "PATCH", "DELETE", "HEAD"};

// As UTF-8; none for a character set that nobody knows. What is no text in it becomes a question mark.
std::optional<std::string> Converted(const std::string& bytes, const std::string& charset) {
  const iconv_t converter = iconv_open("UTF-8", charset.c_str());
  if (converter == reinterpret_cast<iconv_t>(-1)) return std::nullopt;
  std::string text, part(1024, '\0');
  char* from = const_cast<char*>(bytes.data());
  std::size_t left = bytes.size();
  while (left > 0) {
    char* to = part.data();
    std::size_t space = part.size();
    const std::size_t done = iconv(converter, &from, &left, &to, &space);
    text.append(part, 0, part.size() - space);
    if (done != static_cast<std::size_t>(-1) || errno == E2BIG) continue;
    text += '?';
    ++from, --left;
  }
  iconv_close(converter);
  return text;
}

}  // namespace

std::string_view NameOf(HttpRequestMethod method) { return names[static_cast<std::size_t>(method)]; }

HttpHeaders WithoutCredentials(HttpHeaders headers) {
  for (const char* secret : {"Authorization", "Proxy-Authorization", "Cookie", "Set-Cookie", "X-Api-Key"})
    headers.erase(secret);
  return headers;
}

Json StoredFormOf(const HttpRequest& request) {
  const std::string body = ReadBody(request);
  Json headers = Json::MakeObject(), record = Json::MakeObject();
  for (const auto& [name, value] : WithoutCredentials(request.Headers)) headers.Set(name, value);
  record.Set("Method", static_cast<int>(request.Method));
  record.Set("Uri", request.Uri);
  record.Set("Timeout", request.Timeout ? Json(*request.Timeout) : Json());
  record.Set("IgnoreNetworkState", request.IgnoreNetworkState);
  record.Set("LoggingDisabled", request.LoggingDisabled);
  record.Set("Headers", headers);
  record.Set("Body", body.empty() ? Json() : Json(Quorvel::Base64::Encode(body)));
  return record;
}

std::optional<HttpRequest> RequestFromStoredForm(const Json& record) {
  const Json& stored = record["Method"];  // other writers may give its name
  const std::int64_t method =
      stored.IsText() ? std::ranges::find(names, stored.Text()) - names.begin() : stored.Int(-1);
  const auto body = Quorvel::Base64::Decode(record["Body"].Text());
  if (method < 0 || method > static_cast<int>(HttpRequestMethod::HEAD) || record["Uri"].Text().empty() ||
      !body)
    return std::nullopt;
  HttpRequest request{.Method = static_cast<HttpRequestMethod>(method),
                      .Uri = record["Uri"].Text(),
                      .Headers = {},
                      .Body = *body,
                      .Timeout = {},
                      .IgnoreNetworkState = record["IgnoreNetworkState"].Bool(),
                      .LoggingDisabled = record["LoggingDisabled"].Bool()};
  if (record["Timeout"].IsInt()) request.Timeout = static_cast<int>(record["Timeout"].Int());
  for (const auto& header : record["Headers"].Members()) request.Headers[header.Key] = header.Value.Text();
  return request;
}

std::string BodyAsString(const std::string& body, const HttpHeaders& headers) {
  const auto header = headers.find("Content-Type");
  const std::string type = header == headers.end() ? "" : Lowered(header->second);
  if (type.starts_with("application/octet-stream") || type.starts_with("x-"))
    return Quorvel::Base64::Encode(body);
  if (const std::size_t at = type.find("charset="); at != std::string::npos) {
    std::string charset = type.substr(at + 8);
    charset = charset.substr(0, charset.find(';'));
    std::erase_if(charset, [](char c) { return c == '"' || c == ' '; });
    if (auto text = Converted(body, charset)) return *std::move(text);
  }
  return Converted(body, "UTF-8").value_or(body);
}

HttpRequest JsonRequest(HttpRequestMethod method, std::string uri) {
  return {.Method = method, .Uri = std::move(uri), .Headers = {{"Accept", "application/json"}}};
}
HttpRequest JsonRequest(HttpRequestMethod method, std::string uri, const Quorvel::Json& body) {
  HttpRequest request = JsonRequest(method, std::move(uri));
  request.Headers["Content-Type"] = "application/json";
  request.Body = body.Write();
  return request;
}

// The text itself isn't logged: it may hold tokens.
void RefuseAnswer(const std::string& reason) {
  static const Logger log("Kelvora.CommonSdk.Http.JsonHttpService");
  log.Error("An error occurred deserializing JSON: {}", reason);
  throw HttpServiceException(reason);
}

Quorvel::Json ReadJson(const HttpResponse& response) {
  const std::string body = ReadBody(response);
  auto json = Quorvel::Json::Parse(body);
  if (!json) RefuseAnswer(body.empty() ? "an empty answer" : json.error().ToText());
  return *std::move(json);
}

// --- network state

NetworkState::NetworkState(std::function<bool()> isReachable, SteadyClock clock, Limits limits)
    : isReachable_(std::move(isReachable)), clock_(std::move(clock)), limits_(limits) {}

std::int64_t NetworkState::Prune() {
  const std::int64_t now = clock_();
  std::erase_if(failures_, [&](std::int64_t failure) { return failure < now - limits_.FailureWindow; });
  return now;
}

bool NetworkState::Online() {
  if (isReachable_ && !isReachable_()) {
    isOnline_ = false;  // whoever waits for the network is told when it is back
    return false;
  }
  const std::int64_t now = Prune();
  if (isOnline_) return true;
  if (offlineAt_ && *offlineAt_ + limits_.RecheckDelay >= now) return false;
  isOnline_ = true;
  OnNetworkStateChange.Raise(true);
  return isOnline_;
}

void NetworkState::NetworkFailed() {
  const std::int64_t now = Prune();
  failures_.push_back(now);
  if (!isOnline_ || std::ssize(failures_) < limits_.MaxFailures) return;
  isOnline_ = false;
  offlineAt_ = now;
  OnNetworkStateChange.Raise(false);
}

// --- delays

ExponentialBackOff::ExponentialBackOff(std::int64_t initial, std::int64_t most, float randomization,
                                       float multiplier)
    : initial_(std::min(initial, most)),
      most_(most),
      current_(initial_),
      randomization_(std::clamp(randomization, 0.f, 1.f)),
      multiplier_(multiplier) {}

std::int64_t ExponentialBackOff::NextBackOff() {
  static Quorvel::Random random;  // one for all: seeded anew each time, all devices would draw the same
  const auto around = static_cast<double>(current_), spread = around * randomization_;
  const double low = around - spread, high = std::min(around + spread, static_cast<double>(most_));
  const auto delay = static_cast<std::int64_t>(low + random.NextDouble() * std::max(0.0, high - low));
  current_ = static_cast<std::int64_t>(std::min(around * multiplier_, static_cast<double>(most_)));
  return delay;
}

}  // namespace Kelvora
