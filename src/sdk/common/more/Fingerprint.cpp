#include "sdk/common/more/Fingerprint.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>

#include "base/Errors.h"

namespace Kelvora::Data {

Polynomial Polynomial::createFromLong(std::uint64_t bits) {
  Polynomial result;
  for (int k = 0; k < 64; ++k) {
    if (bits >> k & 1) result.degrees_.insert(k);
  }
  return result;
}

void Polynomial::Toggle(std::int64_t k) {
  if (!degrees_.erase(k)) degrees_.insert(k);
}

Polynomial operator^(const Polynomial& a, const Polynomial& b) {
  Polynomial result = a;
  for (const std::int64_t k : b.degrees_) result.Toggle(k);
  return result;
}

Polynomial operator&(const Polynomial& a, const Polynomial& b) {
  Polynomial result = a;
  std::erase_if(result.degrees_, [&](std::int64_t k) { return !b.hasDegree(k); });
  return result;
}

Polynomial operator|(const Polynomial& a, const Polynomial& b) {
  Polynomial result = a;
  result.degrees_.insert(b.degrees_.begin(), b.degrees_.end());
  return result;
}

Polynomial Polynomial::multiply(const Polynomial& other) const {
  Polynomial result;
  for (const std::int64_t a : degrees_) {
    for (const std::int64_t b : other.degrees_) result.Toggle(a + b);
  }
  return result;
}

Polynomial Polynomial::shiftLeft(std::int64_t k) const {
  Polynomial result;
  for (const std::int64_t degree : degrees_) result.degrees_.insert(degree + k);
  return result;
}

Polynomial Polynomial::mod(const Polynomial& other) const {
  Polynomial rest = *this;
  for (std::int64_t i = degree() - other.degree(); i >= 0; --i) {
    if (rest.hasDegree(i + other.degree())) rest = rest ^ other.shiftLeft(i);
  }
  return rest;
}

Polynomial Polynomial::gcd(const Polynomial& other) const {
  Polynomial a = *this, b = other;
  while (!b.isEmpty()) a = std::exchange(b, a.mod(b));
  return a;
}

std::uint64_t Polynomial::toLong() const {
  std::uint64_t bits = 0;
  for (const std::int64_t k : degrees_) {
    if (k < 64) bits |= std::uint64_t{1} << k;
  }
  return bits;
}

std::string Polynomial::toHexString() const {
  std::string digits(static_cast<std::size_t>(std::max<std::int64_t>(degree(), 0) / 4 + 1), '0');
  for (std::size_t i = 0; i < digits.size(); ++i) {
    int digit = 0;
    for (int bit = 0; bit < 4; ++bit) digit |= hasDegree(static_cast<std::int64_t>(i) * 4 + bit) << bit;
    digits[digits.size() - 1 - i] = "0123456789ABCDEF"[digit];
  }
  return digits;
}

std::string Polynomial::toPolynomialString() const {
  std::string text;
  for (const std::int64_t k : degrees_) {
    if (!text.empty()) text += " + ";
    text += k == 0 ? "1" : fmt::format("x^{}", k);
  }
  return text;
}

std::strong_ordering operator<=>(const Polynomial& a, const Polynomial& b) {
  const std::int64_t decisive = (a ^ b).degree();
  if (decisive < 0) return std::strong_ordering::equal;
  return a.hasDegree(decisive) ? std::strong_ordering::greater : std::strong_ordering::less;
}

RabinFingerprintLong::PushTable RabinFingerprintLong::precomputePushTable(const Polynomial& modulus) {
  PushTable table;
  for (std::size_t i = 0; i < table.size(); ++i) {
    const Polynomial high = Polynomial::createFromLong(i).shiftLeft(modulus.degree());
    table[i] = (high ^ high.mod(modulus)).toLong();
  }
  return table;
}

RabinFingerprintLong::RabinFingerprintLong(const Polynomial& modulus,
                                           std::shared_ptr<const PushTable> pushTable)
    : pushTable_(std::move(pushTable)), shift_(static_cast<int>(modulus.degree()) - 8) {
  if (modulus.degree() < 8 || modulus.degree() > 63) {
    throw Quorvel::ArgumentOutOfRangeError("modulus", modulus.degree(),
                                           "a modulus has a degree from 8 to 63");
  }
  if (!pushTable_) pushTable_ = std::make_shared<PushTable>(precomputePushTable(modulus));
}

namespace {

const RabinFingerprintLong& EmptyFingerprint() {
  static const RabinFingerprintLong empty(Polynomial::createFromLong(0x25668c2632e6dd));
  return empty;
}

}  // namespace

Fingerprint::Fingerprint(std::string_view bytes) : rabin_(EmptyFingerprint()) { PushBytes(bytes); }

}  // namespace Kelvora::Data
