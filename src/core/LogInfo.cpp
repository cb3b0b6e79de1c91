/*
 * Takes a log line apart into a record: a message cut to length, call-stack frames, a code, a
 * severity and whether to drop it as repeated noise. The constructor builds the frames first, then
 * classifies under a process-wide lock, because the tests read both the frames and the shared
 * tables of what was seen before. The tests run in a fixed order and the first that fits decides.
 * Building a record thus changes state: the same line may pass the first time and be ignored the
 * second.
 */
#include "core/LogInfo.h"

#include "base/CallStack.h"
#include "base/Contains.h"
#include "base/Text.h"
#include "base/Types.h"
#include "base/Utf8.h"
#include "core/Assert.h"
#include "core/extension/StringExtensions.h"
#include "core/Logger.h"

namespace Quorvel {
namespace {

// Shared by all threads that write lines.
struct Seen {
  // Guards the tables and Noise. Classify and its helpers run with it held, so they must neither
  // take it again nor build another LogInfo: a std::mutex is not recursive.
  std::mutex Lock;
  std::set<LogCode> Codes;
  std::set<std::string, std::less<>> Messages;
  std::set<std::string, std::less<>> Stacks;
  LogNoise Noise;
};
Seen& GetSeen() {  // never destroyed: other threads may log until the very end
  static Seen& tables = *new Seen;
  return tables;
}

// The first line with such a code passes and later ones are ignored, whatever their text: after
// "-------- GLSL link failed", a "-------- GLSL link error" is dropped, since both become
// GLSLLinkFail.
constexpr std::array oneTimeCodes{LogCode::EngineScreenPositionOutOfFrustrum, LogCode::GLSLLinkFail,
                                  LogCode::EngineSoundInstanceError, LogCode::RemoteLoggingInitializedError,
                                  LogCode::BillingDisabled};

constexpr std::array<std::string_view, 2> oneTimeLogs{"Unavailable product",
                                                      "Sprite Atlas : Exception triggering "};
// Here the entry itself is the key, so one line passes whatever its text. For oneTimeLogs the
// whole line is the key, and lines that differ further on pass once each.
constexpr std::array<std::string_view, 1> oneTimeStacks{ThrownLoadStack};

struct KnownMessage {
  std::string_view Text;  // at the beginning or the end of the line
  LogCode Code;
};
// A line takes the first one that fits.
constexpr std::array knownMessages{
    KnownMessage{"FB.Init() has already been called. You only need to call this once and only once.",
                 LogCode::FacebookWarning},
    KnownMessage{"*** [Play Games Plugin DLL]", LogCode::GooglePlayGamesError},
    KnownMessage{"new_app", LogCode::FirebaseMysteryError},
    KnownMessage{"Screen position out of view frustum", LogCode::EngineScreenPositionOutOfFrustrum},
    KnownMessage{"An exception occurred when pause session.", LogCode::EnginePauseSessionError},
    KnownMessage{"[logCode:BackupException]", LogCode::BackupException},
    KnownMessage{"Coroutine couldn't be started", LogCode::EngineCoroutineError},
    KnownMessage{"Camera to copy from must not be null", LogCode::EngineCameraError},
    KnownMessage{"Mismatched serialization in the builtin class ", LogCode::EngineSerializationError},
    KnownMessage{"-------- GLSL link failed", LogCode::GLSLLinkFail},
    KnownMessage{"-------- GLSL link error", LogCode::GLSLLinkFail},
    KnownMessage{"Cannot create FMOD2", LogCode::EngineSoundInstanceError},
    KnownMessage{"result='Cannot resolve destination host'.", LogCode::AddressablesConnectionError},
    KnownMessage{"result='Unable to complete SSL connection'.", LogCode::AddressablesConnectionError},
    KnownMessage{"Unknown error in AsyncOperation", LogCode::AddressablesConnectionError},
    KnownMessage{"Dependency Exception", LogCode::AddressablesDependencyError},
    KnownMessage{"", LogCode::AvroSerializationException},  // for the package identifiers
    KnownMessage{"Remote Config: Fetch encountered an error", LogCode::RemoteConfigFetchError},
    KnownMessage{"Could not allocate memory: System out of memory!", LogCode::SystemOutOfMemoryError},
    KnownMessage{"Curl error ", LogCode::CurlError},
    KnownMessage{"Quorvel.EngineCrashLog:Start()", LogCode::RemoteLoggingInitializedError},
    KnownMessage{"Already initialized remote logging", LogCode::RemoteLoggingInitializedError}};

bool BeginsOrEndsWith(std::string_view text, std::string_view part) {
  return text.starts_with(part) || text.ends_with(part);
}

bool IsUnsentEvents(std::string_view line) {
  const std::string& package = GetSeen().Noise.PackageIdentifier;
  return !package.empty() && std::ranges::any_of(std::array{"", ".develop"}, [&](std::string_view version) {
    return BeginsOrEndsWith(
        line, fmt::format("Caught SerializationException reading from /storage/emulated/0/Android/data/{}{}"
                          "/files/analytics-events/avro/",
                          package, version));
  });
}

const KnownMessage* FindKnown(std::string_view line) {
  const auto found = std::ranges::find_if(knownMessages, [&](const KnownMessage& known) {
    // An entry without text stands for a test made at run time. Compared as text it would fit any
    // line, since each string starts with the empty one.
    return known.Text.empty() ? IsUnsentEvents(line) : BeginsOrEndsWith(line, known.Text);
  });
  return found == knownMessages.end() ? nullptr : &*found;
}

}  // namespace

void LogNoise::Set(LogNoise noise) {
  const std::lock_guard lock(GetSeen().Lock);
  GetSeen().Noise = std::move(noise);
}

// IsRelevant is read from the member RawData, as the parameter has been moved from by then;
// RawData must stay declared before it.
LogStackFrame::LogStackFrame(std::string rawData)
    : RawData(std::move(rawData)), IsRelevant(RawData.starts_with("Quorvel")) {
  // Prefixes, so "Quorvel.Logger:Log" is hidden though also relevant. The colon in "Quorvel.Log:"
  // keeps a class such as "Quorvel.LogView" visible.
  constexpr std::array<std::string_view, 5> machinery{
      "Quorvel.LogInfo", "Quorvel.Logger", "Quorvel.Assertions", "Quorvel.Log:", "Quorvel:LogException"};
  IsHidden =
      std::ranges::any_of(machinery, [&](std::string_view prefix) { return RawData.starts_with(prefix); });
}

LogInfo::LogInfo(std::string_view message, std::string_view stackTrace, LogSeverity type,
                 bool cameFromMainThread, std::size_t maxMessageLength)
    : CameFromMainThread(cameFromMainThread), Type(type), PlainMessage(message), EngineCallStack(stackTrace) {
  // The dots come on top of the limit: with 200, a line of 200 stays whole and one of 201 becomes
  // 200 and "...".
  if (!IsBlank(message) && Utf8::Length(message) > maxMessageLength)
    PlainMessage = std::string(Utf8::First(message, maxMessageLength)) + "...";
  if (stackTrace.empty()) {
    for (std::string& frame : CurrentCallStack()) Callstack.emplace_back(std::move(frame));
    const auto write = std::ranges::find(Callstack, "Quorvel.Log:Write", &LogStackFrame::RawData);
    if (write != Callstack.end())  // before it stands what calls the log's listeners
      std::for_each(Callstack.begin(), write, [](LogStackFrame& frame) { frame.IsHidden = true; });
  } else {
    // The <= lets a text that ends in a newline yield a last, empty frame. For "a\nb", begin goes
    // 0, 2, 4 and stops past the size of 3.
    for (std::size_t begin = 0; begin <= stackTrace.size();) {
      const std::size_t end = std::min(stackTrace.find('\n', begin), stackTrace.size());
      Callstack.emplace_back(std::string(stackTrace.substr(begin, end - begin)));
      begin = end + 1;
    }
  }
  // Held from the first lookup to the last insert, so of two threads with the same one-time line
  // only one gets it through.
  const std::lock_guard lock(GetSeen().Lock);
  Classify();
  // This replaces what Classify put into IgnoreLog, so a code with its own check by text, such as
  // GlyphWarning, does not belong in the list.
  if (Contains(oneTimeCodes, LogCode)) IgnoreLog = !GetSeen().Codes.insert(LogCode).second;
}

void LogInfo::Classify() {
  const std::string& line = PlainMessage;
  // MessageServiceHost is tested for emptiness before use: contains is true for an empty text,
  // which would make each line that gets so far a sending error.
  const LogNoise& noise = GetSeen().Noise;
  const auto beginsWithOneOf = [](std::string_view text, const auto& beginnings) {
    return std::ranges::any_of(beginnings,
                               [&](const auto& beginning) { return text.starts_with(beginning); });
  };

  if (ReadLogFormat()) return;
  if (const KnownMessage* known = FindKnown(line)) return ClassifyAs(known->Code);
  if (line.starts_with("Character with ASCII value of ") ||
      line.starts_with("The character with Unicode value")) {
    // Set directly and not through SetCode, so the line keeps the severity it came with.
    LogCode = ::Quorvel::LogCode::GlyphWarning;
    Message = "Missing glyph";
    Details = line;
    const bool isNew = GetSeen().Messages.insert(line).second;
    IgnoreLog = !isNew || !Logger::LogGlyphWarnings;
    return;
  }
  // The service libraries write "time level category.method:line message".
  if ((line.contains("Kelvora.AnalyticsSdk.AnalyticsSender") &&
       line.contains("An error occurred sending an event")) ||
      (!noise.MessageServiceHost.empty() && line.contains(noise.MessageServiceHost)) ||
      line.contains("Kelvora.CommonSdk.Logging"))
    return ClassifyAs(::Quorvel::LogCode::AvroAnalyticsSendingError);
  if (line.starts_with("Curl error")) return ClassifyAs(::Quorvel::LogCode::CurlError);
  if (line.contains("Quorvel.AnalyticsDataDispatching.AnalyticsDataDispatcherKelvora"))
    return ClassifyAs(::Quorvel::LogCode::AnalyticsError);
  if (line.contains("Error while downloading Asset Bundle: CRC Mismatch"))
    return ClassifyAs(::Quorvel::LogCode::AddressableMismatchCRC);
  if (line.contains("[EGL]")) {
    SetCode(::Quorvel::LogCode::EGLError);
    return PassOnce(line);
  }
  if (EngineCallStack.starts_with(FailedLoadStack) || beginsWithOneOf(line, oneTimeLogs) ||
      Position().contains("AddressableManager:LogException"))
    return PassOnce(line);
  // The time stands before the category, so a warning repeated at 10:15 and 10:16 gives one key
  // and the second is dropped.
  if (const std::size_t category = line.find(" Kelvora.");
      Type == LogSeverity::Warning && category != std::string::npos)
    return PassOnce(line.substr(category + 1));  // without the time
  for (const std::string_view stack : oneTimeStacks) {
    if (!EngineCallStack.starts_with(stack)) continue;
    IgnoreLog = !GetSeen().Stacks.emplace(stack).second;
    return;
  }
  ClassifyAs(::Quorvel::LogCode::None);
}

// The lines of Logger::Log. Messages may hold brackets themselves, so the last separators count.
bool LogInfo::ReadLogFormat() {
  // For "[logCode:CurlError]:[logMessage:a]:[logDetails:b]" the name starts at 9, messageAt is 18
  // and detailsAt 33, so the message has 33 - 18 - 14 = 1 character.
  constexpr std::string_view begin = "[logCode:", message = "]:[logMessage:", details = "]:[logDetails:";
  std::string_view line = PlainMessage;
  if (!line.starts_with(begin) || !line.ends_with(']')) return false;
  line.remove_suffix(1);
  const std::size_t detailsAt = line.rfind(details);
  if (detailsAt == std::string_view::npos) return false;
  const std::size_t messageAt = line.substr(0, detailsAt).rfind(message);
  if (messageAt == std::string_view::npos || messageAt < begin.size()) return false;

  const std::string_view name = line.substr(begin.size(), messageAt - begin.size());
  std::optional<::Quorvel::LogCode> code = EnumFrom<::Quorvel::LogCode>(name);
  if (const auto number = ToNumber<int>(name); !code && number)
    code = static_cast<::Quorvel::LogCode>(*number);
  // True all the same: the line has the format, so the other tests must not see it. Its whole text
  // becomes the message.
  if (!code) {
    ClassifyAs(::Quorvel::LogCode::None);
    return true;
  }
  SetCode(*code);
  Message = line.substr(messageAt + message.size(), detailsAt - messageAt - message.size());
  Details = line.substr(detailsAt + details.size());
  return true;
}

// A severity fixed for the code replaces the one the line came with; otherwise the line keeps its
// own.
void LogInfo::SetCode(::Quorvel::LogCode code) {
  LogCode = code;
  Type = Logger::SeverityOf(code).value_or(Type);
}

void LogInfo::ClassifyAs(::Quorvel::LogCode code) {
  SetCode(code);
  Message = PlainMessage;
  Details = "";
}

// The first time a key comes, insert succeeds and IgnoreLog becomes false; afterwards it becomes
// true. Keys stay for the life of the process, and the caller must hold the lock.
void LogInfo::PassOnce(const std::string& key) { IgnoreLog = !GetSeen().Messages.insert(key).second; }

// Tries the game's visible frames, then other visible ones, then the first frame even if hidden;
// null only for an empty stack. The pointer goes into Callstack and must not outlive the record.
const LogStackFrame* LogInfo::GetFirstRelevantStackFrame() const {
  const auto first = [&](auto fits) -> const LogStackFrame* {
    const auto frame = std::ranges::find_if(Callstack, fits);
    return frame == Callstack.end() ? nullptr : &*frame;
  };
  if (const auto* frame = first([](const auto& at) { return at.IsRelevant && !at.IsHidden; })) return frame;
  if (const auto* frame = first([](const auto& at) { return !at.IsHidden; })) return frame;
  return Callstack.empty() ? nullptr : &Callstack.front();
}

std::string LogInfo::Position() const {
  const LogStackFrame* frame = GetFirstRelevantStackFrame();
  return frame ? frame->RawData : "";
}

// Hidden frames neither appear nor count. If that leaves nothing, a second pass shows them, so a
// stack of pure logging code does not come out empty.
std::string LogInfo::GetFormattedCallstack() const {
  const auto format = [&](bool withHidden) {
    std::string text;
    std::size_t count = 0;
    for (const LogStackFrame& frame : Callstack) {
      if (frame.IsHidden && !withHidden) continue;
      text += frame.RawData + "\n";
      if (++count > MaxStackFrames) break;
    }
    return text;
  };
  const std::string visible = format(false);
  return visible.empty() ? format(true) : visible;
}

std::optional<std::string> LogInfo::TruncatedMessage() const {
  return Message ? std::optional(Extension::Truncate(*Message, MaxMessageLength)) : std::nullopt;
}
std::optional<std::string> LogInfo::TruncatedDetails() const {
  return Details ? std::optional(Extension::Truncate(*Details, MaxDetailsLength)) : std::nullopt;
}

std::string LogInfo::ToString() const {
  return fmt::format(
      "Type: {}\nLogCode: {}\nMessage: {}\nDetails: {}\nCameFromMainThread: {}\nPosition: {}\n"
      "EngineCallStack: {}\nCallStack: {}",
      Assertions::TextOf(Type), Assertions::TextOf(LogCode), Message.value_or(""), Details.value_or(""),
      Assertions::TextOf(CameFromMainThread), Position(), EngineCallStack, GetFormattedCallstack());
}

}  // namespace Quorvel
