#pragma once

#include <cstdlib>
#include <ctime>
#include <optional>
#include <string>

namespace Quorvel {

// For tests that travel: its end brings the machine's own zone back.
class TimeZone {
 public:
  TimeZone() {
    if (const char* zone = std::getenv("TZ")) home_ = zone;
  }
  ~TimeZone() {
    if (home_) {
      MoveTo(home_->c_str());
    } else {
      unsetenv("TZ");
      tzset();
    }
  }
  TimeZone(const TimeZone&) = delete;

  void MoveTo(const char* zone) {
    setenv("TZ", zone, 1);
    tzset();
  }

 private:
  std::optional<std::string> home_;
};

}  // namespace Quorvel
