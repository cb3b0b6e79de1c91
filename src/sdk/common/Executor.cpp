#include "sdk/common/Executor.h"

#include <cxxabi.h>

#include <map>
#include <mutex>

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
  std::mutex Lock;  // whoever waited on another thread may drop the last reference there, even now
  std::map<Pending*, std::weak_ptr<Pending>> Open;

  std::shared_ptr<Pending> TakeNext() {
    const std::lock_guard lock(Lock);
    while (!Open.empty()) {
      if (auto next = Open.extract(Open.begin()).mapped().lock()) return next;
    }
    return nullptr;
  }
};

Executor::Executor() : futures_(std::make_shared<Futures>()) {}

void Executor::Close() {
  // Whoever hears of it may begin new work, which ends here, too.
  while (const auto next = futures_->TakeNext()) next->Abandon();
}

Pending::Pending(Executor& executor) : list_(executor.futures_) {}
void Pending::Remember(std::weak_ptr<Pending> self) {
  const std::lock_guard lock(list_->Lock);
  list_->Open[this] = std::move(self);
}
Pending::~Pending() { Forget(); }
void Pending::Forget() {
  const std::lock_guard lock(list_->Lock);
  list_->Open.erase(this);
}

}  // namespace Kelvora
