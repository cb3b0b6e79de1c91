#include <zlib.h>

#include "base/Base64.h"
#include "base/Gzip.h"
#include "core/AESUtility.h"
#include "core/Encryption.h"
#include "core/services/TextResources.h"
#include "engine/render/Picture.h"
#include "tests/fuzz/Fuzz.h"

using namespace Quorvel;
using namespace Quorvel::Fuzz;

namespace {

struct Resources : ITextResources {
  std::optional<std::string> LoadText(std::string_view) override { return Content; }
  std::string Content;
  Service<ITextResources> Provided{*this};
};

// Checksums are made right again, or no damage would ever get past them.
std::string WithPngChecksums(std::string_view bytes) {
  std::string fixed(bytes);
  for (std::size_t at = 8; fixed.starts_with("\x89PNG") && at + 12 <= fixed.size();) {
    const auto byte = [&](std::size_t i) {
      return static_cast<std::uint32_t>(static_cast<unsigned char>(fixed[i]));
    };
    const std::size_t length = byte(at) << 24 | byte(at + 1) << 16 | byte(at + 2) << 8 | byte(at + 3);
    if (length > fixed.size() || at + 12 + length > fixed.size()) break;
    const auto sum = crc32(0, reinterpret_cast<const Bytef*>(&fixed[at + 4]), static_cast<uInt>(length + 4));
    for (int i = 0; i < 4; ++i) fixed[at + 8 + length + i] = static_cast<char>(sum >> (24 - 8 * i));
    at += 12 + length;
  }
  return fixed;
}

}  // namespace

FUZZ(encryption, IsJson::No) {
  static const bool hasKeys =
      AESUtility::SetKeys({Base64::Encode(std::string(32, 'k')), Base64::Encode(std::string(16, 'v'))})
          .has_value();
  Check(hasKeys, "keys");
  Resources resources;
  resources.Content = text;
  static_cast<void>(Encryption::GetCheckedJsonData("ads"));
  static_cast<void>(AESUtility::Decrypt(text));
  Json wrapped;
  wrapped.Set("Content", Base64::Encode(*AESUtility::Encrypt(text)));
  resources.Content = wrapped.Write();
  static_cast<void>(Encryption::GetCheckedJsonData("ads"));
  wrapped.Set("Content", text);
  resources.Content = wrapped.Write();
  static_cast<void>(Encryption::GetCheckedJsonData("ads"));
}

FUZZ(gzip, IsJson::No) {
  static_cast<void>(Gzip::Decompress(text));
  Check(Gzip::Decompress(Gzip::Compress(text)) == text, "packed data changed");
  const auto bytes = Base64::Decode(text);
  if (bytes) Check(Base64::Decode(Base64::Encode(*bytes)) == bytes, "Base64 changed");
}

FUZZ(picture, IsJson::No) {
  const auto picture = Picture::Decode(WithPngChecksums(text));
  if (!picture) return;
  Check(picture->Width <= Picture::MaxSide && picture->Height <= Picture::MaxSide &&
            std::int64_t(picture->Width) * picture->Height <= Picture::MaxPixels,
        "a picture is larger than allowed");
  if (picture->Width * picture->Height < 100'000) picture->Scaled(7, 5);
}
