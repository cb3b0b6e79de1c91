#pragma once

#include <set>

#include "sdk/common/Http.h"

namespace Kelvora {

// Actions by the status of an answer, and one for all that nobody else has handled. Failures pass through.
//
//   StatusHandlers(http(request)).OnStatus(200, 300, read).OnStatus(404, explain).OnUnhandledStatus(report);
class StatusHandlers {
 public:
  using Action = std::function<void(const HttpResponse&)>;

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
    return When([isHandled = isHandled_](int) { return !*isHandled; }, std::move(action), false);
  }
  // The answer once all of them have run, or what one of them threw.
  const Future<HttpResponse>& Response() const { return response_; }

 private:
  StatusHandlers& When(std::function<bool(int)> fits, Action action, bool handles = true) {
    response_ = response_.Then([fits = std::move(fits), action = std::move(action), isHandled = isHandled_,
                                handles](const HttpResponse& response) {
      if (fits(response.StatusCode)) {
        *isHandled = *isHandled || handles;
        action(response);
      }
      return response;
    });
    return *this;
  }

  Future<HttpResponse> response_;
  std::shared_ptr<bool> isHandled_ = std::make_shared<bool>(false);
};

}  // namespace Kelvora
