#include "base/Json.h"

#include <nlohmann/json.hpp>

#include "base/Utf8.h"

namespace Quorvel {
namespace {

const Json nullJson;
const std::string emptyText;
const Json::List emptyList;
const Json::Object emptyObject;

// Builds the value bottom up: the stack holds the containers that are still open.
class Builder final : public nlohmann::json::json_sax_t {
 public:
  explicit Builder(int maxDepth) : maxDepth_(maxDepth) {}

  Json Result;
  std::string Refusal;
  std::size_t ErrorPosition = 0;

  bool null() override { return Put({}); }
  bool boolean(bool value) override { return Put(value); }
  bool number_integer(std::int64_t value) override { return Put(value); }
  bool number_unsigned(std::uint64_t value) override {
    if (value > static_cast<std::uint64_t>(std::numeric_limits<std::int64_t>::max())) {
      return Put(static_cast<double>(value));
    }
    return Put(static_cast<std::int64_t>(value));
  }
  bool number_float(double value, const std::string&) override { return Put(value); }
  bool string(std::string& value) override { return Put(std::move(value)); }
  bool binary(nlohmann::json::binary_t&) override { return false; }
  bool start_object(std::size_t) override { return Open(Json::MakeObject()); }
  bool start_array(std::size_t) override { return Open(Json::MakeList()); }
  bool key(std::string& name) override {
    keys_.back() = std::move(name);
    return true;
  }
  bool end_object() override {
    KeepLastOfEqualKeys(open_.back().Members());
    return Close();
  }
  bool end_array() override { return Close(); }
  bool parse_error(std::size_t position, const std::string&,
                   const nlohmann::json::exception& error) override {
    ErrorPosition = position;
    // Without what it read last: messages end in logs, and that may be a token or a receipt.
    std::string_view what = error.what();
    what = what.substr(0, what.find("; last read: "));
    const auto colon = what.find(": ");  // behind the library's own place
    Refusal = colon == std::string_view::npos ? std::string(what) : std::string(what.substr(colon + 2));
    return false;
  }

 private:
  bool Open(Json container) {
    if (static_cast<int>(open_.size()) >= maxDepth_) {
      Refusal = fmt::format("nested deeper than {} levels", maxDepth_);
      return false;
    }
    open_.push_back(std::move(container));
    keys_.emplace_back();
    return true;
  }
  bool Close() {
    Json done = std::move(open_.back());
    open_.pop_back();
    keys_.pop_back();
    return Put(std::move(done));
  }
  bool Put(Json value) {
    if (++count_ > maxValues) {
      Refusal = fmt::format("more than {} values", maxValues);
      return false;
    }
    if (open_.empty()) {
      Result = std::move(value);
    } else if (open_.back().IsObject()) {
      open_.back().Members().push_back({std::move(keys_.back()), std::move(value)});
    } else {
      open_.back().Items().push_back(std::move(value));
    }
    return true;
  }
  static void KeepLastOfEqualKeys(Json::Object& members) {
    std::unordered_map<std::string_view, std::size_t> last;
    for (std::size_t i = 0; i < members.size(); ++i) last[members[i].Key] = i;
    if (last.size() == members.size()) return;
    Json::Object kept;
    for (std::size_t i = 0; i < members.size(); ++i) {
      if (last[members[i].Key] == i) kept.push_back(members[i]);
    }
    members = std::move(kept);
  }

  static constexpr int maxValues = 5'000'000;  // each takes far more memory than its text
  int maxDepth_, count_ = 0;
  std::vector<Json> open_;
  std::vector<std::string> keys_;
};

// Where the level begins that is one too many, counted from 1.
std::size_t PlaceBelow(std::string_view text, int maxDepth) {
  int depth = 0;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const std::string_view rest = text.substr(i);
    if (rest.starts_with("//")) {
      i = text.find('\n', i);
    } else if (rest.starts_with("/*")) {
      i = text.find("*/", i + 2);
      i += i != std::string_view::npos;  // on its last character
    } else if (text[i] == '"') {
      for (++i; i < text.size() && text[i] != '"'; ++i) i += text[i] == '\\';
    } else if (text[i] == '[' || text[i] == '{') {
      if (depth++ == maxDepth) return i + 1;
    } else if (text[i] == ']' || text[i] == '}') {
      --depth;
    }
    if (i == std::string_view::npos) break;
  }
  return text.size();
}

// Broken characters become U+FFFD: readers refuse the whole document otherwise.
void WriteText(std::string& out, std::string_view text) {
  out += '"';
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (static_cast<unsigned char>(c) >= 0x80) {
      std::size_t next = i;
      Utf8::Append(out, Utf8::Next(text, next));
      i = next - 1;
      continue;
    }
    switch (c) {
      case '"':
        out += "\\\"";
        break;
      case '\\':
        out += "\\\\";
        break;
      case '\n':
        out += "\\n";
        break;
      case '\r':
        out += "\\r";
        break;
      case '\t':
        out += "\\t";
        break;
      default:
        if (static_cast<unsigned char>(c) < 0x20) {
          out += fmt::format("\\u{:04x}", static_cast<int>(c));
        } else {
          out += c;
        }
    }
  }
  out += '"';
}

void WriteDouble(std::string& out, double value) {
  if (!std::isfinite(value)) {
    out += "null";
    return;
  }
  const std::string text = fmt::format("{}", value);
  out += text;
  if (text.find_first_of(".e") == std::string::npos) out += ".0";  // stays a double when read again
}

void WriteValue(std::string& out, const Json& json, int indent, int depth) {
  const auto newLine = [&](int level) {
    if (indent > 0) out.append("\n").append(static_cast<std::size_t>(indent) * level, ' ');
  };
  switch (json.GetKind()) {
    case Json::Kind::Null:
      out += "null";
      break;
    case Json::Kind::Bool:
      out += json.Bool() ? "true" : "false";
      break;
    case Json::Kind::Int:
      out += fmt::format("{}", json.Int());
      break;
    case Json::Kind::Double:
      WriteDouble(out, json.Double());
      break;
    case Json::Kind::Text:
      WriteText(out, json.Text());
      break;
    case Json::Kind::List: {
      out += '[';
      bool first = true;
      for (const Json& item : json.Items()) {
        if (!std::exchange(first, false)) out += ',';
        newLine(depth + 1);
        WriteValue(out, item, indent, depth + 1);
      }
      if (!first) newLine(depth);
      out += ']';
      break;
    }
    case Json::Kind::Object: {
      out += '{';
      bool first = true;
      for (const JsonMember& member : json.Members()) {
        if (!std::exchange(first, false)) out += ',';
        newLine(depth + 1);
        WriteText(out, member.Key);
        out += indent > 0 ? ": " : ":";
        WriteValue(out, member.Value, indent, depth + 1);
      }
      if (!first) newLine(depth);
      out += '}';
      break;
    }
  }
}

}  // namespace

std::string JsonError::ToText() const { return fmt::format("line {}, column {}: {}", Line, Column, Message); }

Json::Json() = default;
Json::Json(Simple value) {
  std::visit([this](auto simple) { value_ = simple; }, value);
}
Json::Json(std::string text) : value_(std::move(text)) {}
Json::Json(List items) : value_(std::move(items)) {}
Json::Json(Object members) : value_(std::move(members)) {}
Json::Json(const Json& other) = default;
Json::Json(Json&& other) noexcept = default;
Json& Json::operator=(const Json& other) = default;
Json& Json::operator=(Json&& other) noexcept = default;
Json::~Json() = default;
Json Json::MakeObject() { return Json(Object()); }

std::expected<Json, JsonError> Json::Parse(std::string_view text, Comments comments, int maxDepth) {
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  Builder builder(maxDepth);
  if (nlohmann::json::sax_parse(text.begin(), text.end(), &builder, nlohmann::json::input_format_t::json,
                                true, comments == Comments::Allow)) {
    return std::move(builder.Result);
  }
  JsonError error{builder.Refusal, 0, 0};
  if (builder.ErrorPosition == 0) builder.ErrorPosition = PlaceBelow(text, maxDepth);
  const auto before = text.substr(0, std::min(builder.ErrorPosition - 1, text.size()));
  error.Line = 1 + static_cast<int>(std::count(before.begin(), before.end(), '\n'));
  error.Column = 1 + static_cast<int>(before.size() - (before.rfind('\n') + 1));
  return std::unexpected(std::move(error));
}

std::string Json::Write(int indent) const {
  std::string out;
  WriteValue(out, *this, indent, 0);
  return out;
}

bool Json::Bool(bool fallback) const {
  const bool* value = std::get_if<bool>(&value_);
  return value ? *value : fallback;
}

std::int64_t Json::Int(std::int64_t fallback) const {
  if (const auto* value = std::get_if<std::int64_t>(&value_)) return *value;
  const auto* value = std::get_if<double>(&value_);
  if (value && std::abs(*value) < 9.2e18) return static_cast<std::int64_t>(*value);
  return fallback;
}

double Json::Double(double fallback) const {
  if (const auto* value = std::get_if<double>(&value_)) return *value;
  const auto* value = std::get_if<std::int64_t>(&value_);
  return value ? static_cast<double>(*value) : fallback;
}

const std::string& Json::Text() const {
  const auto* value = std::get_if<std::string>(&value_);
  return value ? *value : emptyText;
}

std::string Json::Text(std::string_view fallback) const { return IsText() ? Text() : std::string(fallback); }

const Json::List& Json::Items() const {
  const auto* value = std::get_if<List>(&value_);
  return value ? *value : emptyList;
}

Json::List& Json::Items() {
  if (!IsList()) value_ = List();
  return std::get<List>(value_);
}

void Json::Add(Json item) { Items().push_back(std::move(item)); }

const Json::Object& Json::Members() const {
  const auto* value = std::get_if<Object>(&value_);
  return value ? *value : emptyObject;
}

Json::Object& Json::Members() {
  if (!IsObject()) value_ = Object();
  return std::get<Object>(value_);
}

const Json* Json::Find(std::string_view key) const {
  for (const JsonMember& member : Members()) {
    if (member.Key == key) return &member.Value;
  }
  return nullptr;
}

Json* Json::Find(std::string_view key) { return const_cast<Json*>(std::as_const(*this).Find(key)); }

const Json& Json::operator[](std::string_view key) const {
  const Json* found = Find(key);
  return found ? *found : nullJson;
}

Json& Json::Set(std::string_view key, Json value) {
  if (Json* found = Find(key)) return *found = std::move(value);
  Members().push_back({std::string(key), std::move(value)});
  return Members().back().Value;
}

bool Json::Remove(std::string_view key) {
  return IsObject() &&
         std::erase_if(Members(), [&](const JsonMember& member) { return member.Key == key; }) > 0;
}

std::size_t Json::Size() const { return IsObject() ? Members().size() : Items().size(); }

bool operator==(const Json& a, const Json& b) { return a.value_ == b.value_; }

}  // namespace Quorvel
