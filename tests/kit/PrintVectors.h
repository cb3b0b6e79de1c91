#pragma once

#include <fmt/format.h>

#include <glm/glm.hpp>
#include <ostream>

namespace glm {

// A failed test names a vector "(1000, 2000)" rather than its bytes. Every test gets this header by itself.
template <length_t N, class T, qualifier Q>
void PrintTo(const vec<N, T, Q>& vector, std::ostream* out) {
  for (length_t i = 0; i < N; ++i) *out << (i == 0 ? "(" : ", ") << fmt::format("{}", vector[i]);
  *out << ")";
}

}  // namespace glm
