#include "backend/local/LocalCollector.h"

#include "sdk/analytics/AvroReader.h"

namespace Quorvel {

LocalCollector::LocalCollector(WebInProcess& web) {
  web.Serve("collector.local",
            [this](const WebRequest& request, const WebAddress& address, const auto& reply) {
              const bool isKnown = request.Method == "POST" && address.Path == "/v1/messages";
              reply({.Status = isKnown ? Take(request.Body) : 404});
            });
}

int LocalCollector::Take(const std::string& box) {
  if (Trouble) return *Trouble;
  constexpr std::string_view begin = "AnalyticsEvent.", end = "-value";
  const auto messages = Kelvora::Avro::Decode<kl::analytics::event::MessageBox>(box);
  if (!messages) return 400;
  for (const auto& message : messages->messages) {
    std::string_view name = message.subject ? std::string_view(*message.subject) : "";
    if (name.starts_with(begin)) name.remove_prefix(begin.size());
    if (name.ends_with(end)) name.remove_suffix(end.size());
    OnEvent.Raise({std::string(name), message.avroSchemaId, message.avroBytes.Content});
  }
  return 200;
}

}  // namespace Quorvel
