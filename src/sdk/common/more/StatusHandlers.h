#pragma once

#include <set>

#include "sdk/common/Http.h"

namespace Kelvora {

// Actions by the status of an answer, and one for all that nobody else has handled. Failures pass through.
// The mark "handled" stays in the answer's context, so later chains see it, too.
//
//   StatusHandlers(http(request)).OnStatus(200, 300, read).OnStatus(404, explain).OnUnhandledStatus(report);
class StatusHandlers {
 public:
  using Action = std::function<void(const HttpResponse&)>;
  static constexpr const char* ContextKey =
      "Kelvora.CommonSdk.Http.Extensions.HttpFutureExtensions.StatusHandled";

  explicit StatusHandlers(Future<HttpResponse> response) : response_(std::move(response)) {}

  StatusHandlers& OnStatus(int status, Action action) {
    return OnStatus(status, status + 1, std::move(action));
  }
  StatusHandlers& OnStatus(int first, int end, Action action) {
    return When([first, end](int status) { return first <= status && status < end; }, std::move(action));
  }
  StatusHandlers& OnStatus(std::set<int> statuses, Action action) {
    return When([statuses = std::move(statuses)](int status) { return statuses.contains(status); },
                std::move(action));
  }
  StatusHandlers& OnUnhandledStatus(Action action) {
    response_ = response_.Then([action = std::move(action)](const HttpResponse& response) {
      if (!response.Context.Get<bool>(ContextKey).value_or(false)) action(response);
      return response;
    });
    return *this;
  }
  // The answer once all of them have run, or what one of them threw.
  const Future<HttpResponse>& Response() const { return response_; }

 private:
  StatusHandlers& When(std::function<bool(int)> fits, Action action) {
    response_ =
        response_.Then([fits = std::move(fits), action = std::move(action)](const HttpResponse& response) {
          if (fits(response.StatusCode)) {
            response.Context.Set(ContextKey, true);
            action(response);
          }
          return response;
        });
    return *this;
  }

  Future<HttpResponse> response_;
};

}  // namespace Kelvora
