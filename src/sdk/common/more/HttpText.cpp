#include "sdk/common/more/HttpText.h"

#include "sdk/common/HttpCache.h"
#include "sdk/common/more/CollectionText.h"

namespace Kelvora {

std::string ToText(const HttpRequest& request) {
  const auto flag = [](bool isSet) { return isSet ? "True" : "False"; };
  return fmt::format(
      "{{Method:{},Uri:{},Timeout:{},IgnoreNetworkState:{},LoggingDisabled:{},Headers:{},Body:{}}}",
      NameOf(request.Method), request.Uri, request.Timeout ? std::to_string(*request.Timeout) : "",
      flag(request.IgnoreNetworkState), flag(request.LoggingDisabled),
      CollectionText(WithoutCredentials(request.Headers)), BodyAsString(MakeBody(request), request.Headers));
}

std::string ToText(const HttpResponse& response) {
  return fmt::format("{{StatusCode:{},Headers:{},Body:{}}}", response.StatusCode,
                     CollectionText(WithoutCredentials(response.Headers)),
                     BodyAsString(MakeBody(response), response.Headers));
}

namespace {

HttpHeaders WithoutAddresses(HttpHeaders headers) {
  for (const char* name : {"Location", "Content-Location", "Link", "Referer"}) headers.erase(name);
  return headers;
}

}  // namespace

std::string ToLogText(HttpRequest request) {
  request.Headers = WithoutAddresses(std::move(request.Headers));
  request.Uri = IHttpCache::DigestOf(request.Uri);
  request.Body.clear();
  request.BodyFunc = nullptr;
  return ToText(request);
}

std::string ToLogText(const HttpResponse& response) {
  return ToText(HttpResponse{response.StatusCode, WithoutAddresses(response.Headers)});
}

}  // namespace Kelvora
