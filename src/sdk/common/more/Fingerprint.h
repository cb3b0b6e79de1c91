#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <string_view>

namespace Kelvora::Data {

// A polynomial whose coefficients are 0 and 1, held as the exponents that are there. Adding and subtracting
// are the same: what both have cancels out (^).
class Polynomial {
 public:
  using Degrees = std::set<std::int64_t, std::greater<>>;  // the highest first

  Polynomial() = default;
  explicit Polynomial(Degrees degrees) : degrees_(std::move(degrees)) {}
  static Polynomial createFromLong(std::uint64_t bits);  // bit k stands for x^k

  std::int64_t degree() const { return isEmpty() ? -1 : *degrees_.begin(); }
  bool isEmpty() const { return degrees_.empty(); }
  bool hasDegree(std::int64_t k) const { return degrees_.contains(k); }

  Polynomial add(const Polynomial& other) const { return *this ^ other; }
  Polynomial subtract(const Polynomial& other) const { return *this ^ other; }
  Polynomial multiply(const Polynomial& other) const;
  Polynomial shiftLeft(std::int64_t k) const;
  Polynomial mod(const Polynomial& other) const;
  Polynomial gcd(const Polynomial& other) const;
  friend Polynomial operator^(const Polynomial& a, const Polynomial& b);
  friend Polynomial operator&(const Polynomial& a, const Polynomial& b);
  friend Polynomial operator|(const Polynomial& a, const Polynomial& b);

  std::uint64_t toLong() const;            // without the exponents above 63
  std::string toHexString() const;         // of the number whose bit k stands for x^k, in upper case
  std::string toPolynomialString() const;  // "x^3 + x^1 + 1"

  friend bool operator==(const Polynomial&, const Polynomial&) = default;
  friend std::strong_ordering operator<=>(const Polynomial& a, const Polynomial& b);

 private:
  void Toggle(std::int64_t k);

  Degrees degrees_;
};

// The bytes pushed so far, read as one polynomial (the first byte highest), modulo another one.
class RabinFingerprintLong {
 public:
  using PushTable = std::array<std::uint64_t, 512>;
  static PushTable precomputePushTable(const Polynomial& modulus);

  // The modulus has a degree from 8 to 63. Fingerprints of one modulus can share their table.
  explicit RabinFingerprintLong(const Polynomial& modulus, std::shared_ptr<const PushTable> pushTable = {});

  void pushByte(std::uint8_t byte) {
    fingerprint_ = (*pushTable_)[(fingerprint_ >> shift_) & 0x1FF] ^ (fingerprint_ << 8 | byte);
  }
  void pushBytes(std::string_view bytes) {
    for (const char byte : bytes) pushByte(static_cast<std::uint8_t>(byte));
  }
  void reset() { fingerprint_ = 0; }
  std::uint64_t getFingerprintLong() const { return fingerprint_; }
  Polynomial getFingerprint() const { return Polynomial::createFromLong(fingerprint_); }

 private:
  std::shared_ptr<const PushTable> pushTable_;
  int shift_;
  std::uint64_t fingerprint_ = 0;
};

// The fingerprint of 53 bits that everybody compares. It tells contents apart and protects nothing.
class Fingerprint {
 public:
  explicit Fingerprint(std::string_view bytes = {});

  void PushBytes(std::string_view bytes) { rabin_.pushBytes(bytes); }
  void PushByte(std::uint8_t byte) { rabin_.pushByte(byte); }
  void Reset() { rabin_.reset(); }
  std::uint64_t ToLong() const { return rabin_.getFingerprintLong(); }

 private:
  RabinFingerprintLong rabin_;
};

}  // namespace Kelvora::Data
