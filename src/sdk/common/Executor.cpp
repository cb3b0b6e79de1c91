#include "sdk/common/Executor.h"

#include <cxxabi.h>

#include <mutex>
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

std::string TypeNameOf(const std::type_info& type) {
  int status = 0;
  const std::unique_ptr<char, decltype(&std::free)> name(
      abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
  return name ? name.get() : type.name();
}

std::string TypeNameOf(const Error& error) {
  try {
    if (error) std::rethrow_exception(error);
  } catch (...) {
    if (const std::type_info* type = abi::__cxa_current_exception_type()) return TypeNameOf(*type);
  }
  return "";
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
  std::mutex Lock;  // whoever waited on another thread may drop the last reference there
  std::set<Pending*> Open;

  Pending* TakeNext() {
    const std::lock_guard lock(Lock);
    return Open.empty() ? nullptr : Open.extract(Open.begin()).value();
  }
};

Executor::Executor() : futures_(std::make_shared<Futures>()) {}

void Executor::Close() {
  // Whoever hears of it may begin new work, which ends here, too.
  while (Pending* next = futures_->TakeNext()) next->Abandon();
}

Pending::Pending(Executor& executor) : list_(executor.futures_) {
  const std::lock_guard lock(list_->Lock);
  list_->Open.insert(this);
}
Pending::~Pending() { Forget(); }
void Pending::Forget() {
  const std::lock_guard lock(list_->Lock);
  list_->Open.erase(this);
}

}  // namespace Kelvora
