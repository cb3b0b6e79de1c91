#include "sdk/common/more/WebClientHttpService.h"

namespace Kelvora {

HttpService WebClientHttpService(Quorvel::IWeb& web, Executor& executor, NetworkState& network, int timeout) {
  return [inner = WebHttpService(web, executor, network, timeout)](HttpRequest request) {
    return inner(std::move(request))
        .Recover([](const Error& error) -> HttpResponse {
          try {
            std::rethrow_exception(error);
          } catch (const HttpServiceTimeoutException&) {
            throw;
          } catch (const HttpServiceException&) {
            throw HttpServiceTimeoutException();
          }
        })
        .Then([](HttpResponse response) {
          if (!response.IsSuccess()) response.Body.clear();
          return response;
        });
  };
}

HttpService WithGlobals(HttpService inner, HttpHeaders headers) {
  return [inner = std::move(inner), headers = std::move(headers)](HttpRequest request) {
    request.Headers.insert(headers.begin(), headers.end());
    return inner(std::move(request));
  };
}

}  // namespace Kelvora
