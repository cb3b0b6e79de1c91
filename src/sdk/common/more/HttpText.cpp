#include "sdk/common/more/HttpText.h"

#include "sdk/common/more/CollectionText.h"

namespace Kelvora {
namespace {

std::string TextOf(HttpHeaders headers) {
  for (const char* secret : {"Authorization", "Cookie", "Set-Cookie", "X-Api-Key"}) headers.erase(secret);
  return CollectionText(headers);
}

}  // namespace

std::string ToText(const HttpRequest& request) {
  const auto flag = [](bool isSet) { return isSet ? "True" : "False"; };
  return fmt::format(
      "{{Method:{},Uri:{},Timeout:{},IgnoreNetworkState:{},LoggingDisabled:{},Headers:{},Body:{}}}",
      NameOf(request.Method), request.Uri, request.Timeout ? std::to_string(*request.Timeout) : "",
      flag(request.IgnoreNetworkState), flag(request.LoggingDisabled), TextOf(request.Headers),
      BodyAsString(request.Body, request.Headers));
}

std::string ToText(const HttpResponse& response) {
  return fmt::format("{{StatusCode:{},Headers:{},Body:{}}}", response.StatusCode, TextOf(response.Headers),
                     BodyAsString(response.Body, response.Headers));
}

}  // namespace Kelvora
