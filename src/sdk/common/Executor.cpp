#include "sdk/common/Executor.h"

#include <set>

namespace Kelvora {

std::string MessageOf(const Error& error) {
  try {
    if (error) std::rethrow_exception(error);
    return "";
  } catch (const std::exception& known) {
    return known.what();
  } catch (const FutureCancelledException&) {
    return "cancelled";
  } catch (...) {
    return "unknown failure";
  }
}

bool IsCancelled(const Error& error) {
  try {
    if (error) std::rethrow_exception(error);
  } catch (const FutureCancelledException&) {
    return true;
  } catch (...) {
  }
  return false;
}

struct Executor::Futures {
  std::set<Pending*> Open;
};

Executor::Executor() : futures_(std::make_shared<Futures>()) {}

void Executor::Close() {
  // Whoever hears of it may begin new work, which ends here, too.
  while (!futures_->Open.empty()) {
    Pending* next = *futures_->Open.begin();
    futures_->Open.erase(futures_->Open.begin());
    next->Abandon();
  }
}

Pending::Pending(Executor& executor) : list_(executor.futures_) { list_->Open.insert(this); }
Pending::~Pending() { Forget(); }
void Pending::Forget() { list_->Open.erase(this); }

}  // namespace Kelvora
