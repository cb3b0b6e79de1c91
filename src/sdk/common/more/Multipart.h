#pragma once

#include "sdk/common/Http.h"

// Requests whose body has several parts, such as a form with a picture:
//
//   http(MultipartRequest(MultipartSubtype::FormData, uri,
//                         {FormField("name", StringPart("Ann")),
//                          FormField("picture", MultipartPart("image/png", bytes), "ann.png")}));
namespace Kelvora {

enum class MultipartSubtype { Mixed, FormData };

class MultipartPart {
 public:
  MultipartPart(std::string contentType, std::string body);
  // In the place of one of that name, else behind the others. Refuses control characters.
  MultipartPart& Header(std::string_view name, std::string value);
  void WriteTo(std::string& text) const;

 private:
  std::vector<std::pair<std::string, std::string>> headers_;
  std::string body_;
};

MultipartPart StringPart(std::string text);
MultipartPart JsonPart(const Quorvel::Json& json);
MultipartPart FormField(std::string_view name, MultipartPart part,
                        const std::optional<std::string>& filename = {});

HttpRequest MultipartRequest(MultipartSubtype subtype, std::string uri,
                             const std::vector<MultipartPart>& parts, HttpHeaders headers = {});

}  // namespace Kelvora
