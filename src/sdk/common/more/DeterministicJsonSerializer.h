#pragma once

#include <string>
#include <string_view>

#include "base/Json.h"

namespace Kelvora {

// One text and one MD5 digest for equal contents, whatever the order of their keys. The digest leaves out
// fractions and the whole number 0, so it can't tell apart what differs only in them.
class DeterministicJsonSerializer {
 public:
  enum class ThingToDo { HashOnly, SerializeOnly, Both };

  DeterministicJsonSerializer(const Quorvel::Json& json, ThingToDo toDo);
  // Throws ArgumentError for a text that is no JSON.
  template <std::convertible_to<std::string_view> Text>
  DeterministicJsonSerializer(const Text& json, ThingToDo toDo)
      : DeterministicJsonSerializer(Read(json), toDo) {}

  std::string ToString() const;  // the text, or with HashOnly the digest
  std::string Md5() const;       // 32 upper-case digits; throws InvalidOperationError with SerializeOnly

 private:
  static Quorvel::Json Read(std::string_view text);
  void Emit(std::string_view text, std::string_view bytes);
  void Emit(std::string_view text) { Emit(text, text); }
  void Serialize(const Quorvel::Json& json);

  ThingToDo toDo_;
  std::string text_, hashed_;
};

}  // namespace Kelvora
