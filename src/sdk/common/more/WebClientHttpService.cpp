#include "sdk/common/more/WebClientHttpService.h"

namespace Kelvora {
namespace {

bool HasWrongDate(const HttpRequest& request) {
  const auto date = request.Headers.find("If-Modified-Since");
  return date != request.Headers.end() && !Quorvel::ParseHttpDate(date->second);
}

}  // namespace

HttpService WebClientHttpService(Quorvel::IWeb& web, Executor& executor, NetworkState& network, int timeout) {
  return [&executor, inner = WebHttpService(web, executor, network, timeout)](HttpRequest request) {
    if (HasWrongDate(request)) {
      const HttpServiceException fault("\"If-Modified-Since\" is no date");
      return FailedFuture<HttpResponse>(executor, std::make_exception_ptr(fault));
    }
    return inner(std::move(request))
        .Recover([](const Error& error) -> HttpResponse {
          try {
            std::rethrow_exception(error);
          } catch (const HttpServiceTimeoutException&) {
            throw;
          } catch (const HttpServiceException& failure) {
            if (failure.Inner) throw;  // the request itself is at fault
            throw HttpServiceTimeoutException();
          } catch (const std::exception& failure) {  // of the function that makes the body
            throw HttpServiceException(failure.what(), error);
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
