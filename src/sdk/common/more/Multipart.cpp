#include "sdk/common/more/Multipart.h"

#include "sdk/common/UUID.h"

namespace Kelvora {
namespace {

constexpr std::string_view lineEnd = "\r\n";

void RefuseControls(std::string_view text) {
  if (std::ranges::any_of(text, [](unsigned char c) { return c < ' ' || c == 0x7f; }))
    throw std::invalid_argument("A header holds control characters.");
}

// What would end the quotes or the line is written as a form does it.
std::string Quoted(std::string_view text) {
  std::string quoted = "\"";
  for (const char c : text) {
    if (c == '"') {
      quoted += "%22";
    } else if (c == '\r') {
      quoted += "%0D";
    } else if (c == '\n') {
      quoted += "%0A";
    } else {
      quoted += c;
    }
  }
  return quoted + '"';
}

}  // namespace

MultipartPart::MultipartPart(std::string contentType, std::string body) : body_(std::move(body)) {
  Header("Content-Type", std::move(contentType));
}

MultipartPart& MultipartPart::Header(std::string_view name, std::string value) {
  RefuseControls(name);
  RefuseControls(value);
  if (name.empty() || name.find(':') != std::string_view::npos)
    throw std::invalid_argument("A header needs a name.");
  const Quorvel::IgnoringCase less;
  for (auto& [known, held] : headers_) {
    if (less(known, name) || less(name, known)) continue;
    held = std::move(value);
    return *this;
  }
  headers_.emplace_back(name, std::move(value));
  return *this;
}

void MultipartPart::WriteTo(std::string& text) const {
  for (const auto& [name, value] : headers_) text.append(name).append(": ").append(value).append(lineEnd);
  text.append(lineEnd).append(body_).append(lineEnd);
}

MultipartPart StringPart(std::string text) { return {"text/plain; charset=UTF-8", std::move(text)}; }
MultipartPart JsonPart(const Quorvel::Json& json) {
  return {"application/json; charset=UTF-8", json.Write()};
}

MultipartPart FormField(std::string_view name, MultipartPart part,
                        const std::optional<std::string>& filename) {
  std::string disposition = "form-data; name=" + Quoted(name);
  if (filename) disposition += "; filename=" + Quoted(*filename);
  part.Header("Content-Disposition", std::move(disposition));
  return part;
}

HttpRequest MultipartRequest(MultipartSubtype subtype, std::string uri,
                             const std::vector<MultipartPart>& parts, HttpHeaders headers) {
  const std::string boundary = UUID::Create().ToGuid();  // too random to occur in a part
  HttpRequest request{
      .Method = HttpRequestMethod::POST, .Uri = std::move(uri), .Headers = std::move(headers)};
  request.Headers["Content-Type"] = std::string("multipart/") +
                                    (subtype == MultipartSubtype::Mixed ? "mixed" : "form-data") +
                                    "; boundary=" + boundary;
  for (const MultipartPart& part : parts) {
    request.Body.append("--").append(boundary).append(lineEnd);
    part.WriteTo(request.Body);
  }
  request.Body.append("--").append(boundary).append("--").append(lineEnd);
  return request;
}

}  // namespace Kelvora
