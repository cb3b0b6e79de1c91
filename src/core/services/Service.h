#pragma once

#include <atomic>
#include <vector>

namespace Quorvel {

// How lower folders reach what upper folders provide: an interface in core/services, and its one current
// implementation.
//
//   class RealStore : public IPreferenceStore { Service<IPreferenceStore> service_{*this}; ... };
//   if (IPreferenceStore* store = Service<IPreferenceStore>::Get()) ...
//
// An implementation is current for as long as its Service lives; the latest one counts, so that a test's fake
// covers the real one. Provide and end on the main thread. Get() doesn't keep it alive: a service that other
// threads call (IMainThreadDispatcher, for one) ends only after all threads that could have ended.
template <class I>
class Service {
 public:
  explicit Service(I& implementation) : implementation_(&implementation) {
    provided_.push_back(implementation_);
    current_ = implementation_;
  }
  ~Service() {
    std::erase(provided_, implementation_);
    current_ = provided_.empty() ? nullptr : provided_.back();
  }
  Service(const Service&) = delete;
  Service& operator=(const Service&) = delete;

  // None before one is provided and after it ended.
  static I* Get() { return current_; }

 private:
  I* implementation_;
  inline static std::vector<I*> provided_;
  inline static std::atomic<I*> current_ = nullptr;
};

}  // namespace Quorvel
