/*
 * Makes digests, message codes and random bytes with OpenSSL and turns the failures it reports
 * into exceptions. Digests of strings and of streams go through one small class, which is fed
 * first and finished once.
 */
#include "base/Crypto.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <istream>

namespace Quorvel {
namespace {

class Digest {
 public:
  explicit Digest(const EVP_MD* kind) : context_(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
    Check(context_ && EVP_DigestInit_ex(context_.get(), kind, nullptr));
  }
  void Add(std::string_view bytes) { Check(EVP_DigestUpdate(context_.get(), bytes.data(), bytes.size())); }
  std::string Finish() {
    // Room for the longest digest OpenSSL has; it reports the true size, 16 bytes for MD5 and 32
    // for SHA-256, and the rest is cut off.
    std::string digest(EVP_MAX_MD_SIZE, '\0');
    unsigned int size = 0;
    Check(EVP_DigestFinal_ex(context_.get(), reinterpret_cast<unsigned char*>(digest.data()), &size));
    digest.resize(size);
    return digest;
  }

 private:
  static void Check(bool works) {
    if (!works) throw std::runtime_error("cannot make a digest");
  }

  std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> context_;
};

std::string DigestOf(const EVP_MD* kind, std::string_view bytes) {
  Digest digest(kind);
  digest.Add(bytes);
  return digest.Finish();
}

}  // namespace

std::string Crypto::Md5(std::string_view bytes) { return DigestOf(EVP_md5(), bytes); }
std::string Crypto::Sha256(std::string_view bytes) { return DigestOf(EVP_sha256(), bytes); }

std::string Crypto::Md5(std::istream& stream) {
  Digest digest(EVP_md5());
  std::vector<char> block(65536);
  // The last read usually falls short and sets the fail state, so the count decides: 70000 bytes
  // come as 65536, 4464 and then 0.
  while (stream.read(block.data(), static_cast<std::streamsize>(block.size())), stream.gcount() > 0)
    digest.Add({block.data(), static_cast<std::size_t>(stream.gcount())});
  // The loop stops alike at the end and on a broken stream; the bad state tells them apart.
  if (stream.bad()) throw std::runtime_error("cannot read what a digest is wanted of");
  return digest.Finish();
}

std::string Crypto::HmacSha256(std::string_view key, std::string_view message) {
  std::string code(EVP_MAX_MD_SIZE, '\0');
  unsigned int size = 0;
  if (!HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()),
            reinterpret_cast<const unsigned char*>(message.data()), message.size(),
            reinterpret_cast<unsigned char*>(code.data()), &size))
    throw std::runtime_error("cannot make a message code");
  code.resize(size);
  return code;
}

std::string Crypto::RandomBytes(std::size_t count) {
  std::string bytes(count, '\0');
  if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(count)) != 1)
    throw std::runtime_error("the system gives no random numbers");
  return bytes;
}

std::string Crypto::Hex(std::string_view bytes) {
  std::string text;
  // Without the cast a byte from 0x80 on could be negative and print with a sign.
  for (const char byte : bytes) text += fmt::format("{:02x}", static_cast<unsigned char>(byte));
  return text;
}

}  // namespace Quorvel
