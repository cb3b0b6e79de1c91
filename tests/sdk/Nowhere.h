#pragma once

#include <gtest/gtest.h>

#include "base/WebInProcess.h"

// The world outside, which no test may reach.
struct Nowhere : Quorvel::IWeb {
  std::uint64_t Send(Quorvel::WebRequest request, std::function<void(Quorvel::WebAnswer)>) override {
    ADD_FAILURE() << request.Address;
    return 0;
  }
  void Abort(std::uint64_t) override {}
  void Frame() override {}
};
