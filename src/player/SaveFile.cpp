#include "player/SaveFile.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "base/Base64.h"
#include "base/Files.h"
#include "base/Gzip.h"
#include "core/AESUtility.h"

namespace Quorvel::SaveFile {
namespace {

constexpr std::size_t longestState = 64 << 20;

Json Wrapped(std::string_view name, std::string_view bytes) {
  Json wrapper;
  wrapper.Set(name, Base64::Encode(bytes));
  return wrapper;
}

std::expected<std::string, std::string> Unwrap(std::string_view name, std::string_view text) {
  const auto wrapper = Json::Parse(text);
  if (!wrapper) return std::unexpected(wrapper.error().ToText());
  if (!(*wrapper)[name].IsText()) return std::unexpected(fmt::format("no \"{}\"", name));
  auto bytes = Base64::Decode((*wrapper)[name].Text());
  if (!bytes) return std::unexpected(fmt::format("\"{}\" is no Base64 text", name));
  return *std::move(bytes);
}

// A second name for the old file, or a copy where the disk knows no second names: the file itself stays in
// its place until the new one replaces it.
void KeepPrevious(const std::filesystem::path& path) {
  const std::filesystem::path previous = PreviousOf(path), beside = previous.string() + ".new";
  std::error_code error;
  std::filesystem::remove(beside, error);
  std::filesystem::create_hard_link(path, beside, error);
  if (error) {
    error.clear();
    std::filesystem::copy_file(path, beside, error);
  }
  if (!error) std::filesystem::rename(beside, previous, error);
}

}  // namespace

std::expected<std::string, std::string> Pack(const Json& state) {
  const std::string text = state.IsNull() ? "{}" : state.Write();
  const auto encrypted = AESUtility::Encrypt(Wrapped("gzip", Gzip::Compress(text)).Write());
  if (!encrypted) return std::unexpected(encrypted.error());
  return Wrapped("Content", *encrypted).Write();
}

std::expected<Json, std::string> Unpack(std::string_view content) {
  const auto encrypted = Unwrap("Content", content);
  if (!encrypted) return std::unexpected(encrypted.error());
  const auto wrapper = AESUtility::Decrypt(*encrypted);
  if (!wrapper) return std::unexpected(wrapper.error());
  const auto packed = Unwrap("gzip", *wrapper);
  if (!packed) return std::unexpected(packed.error());
  const auto text = Gzip::Decompress(*packed, longestState);
  if (!text) return std::unexpected("the compressed state is damaged");
  auto state = Json::Parse(*text);
  if (!state) return std::unexpected(state.error().ToText());
  if (!state->IsObject()) return std::unexpected("the state is no object");
  return *std::move(state);
}

std::filesystem::path PreviousOf(const std::filesystem::path& path) { return path.string() + ".previous"; }

bool Write::Wait() const {
  state_.wait(State::Running);
  return state_ == State::Succeeded;
}

void Write::End(std::string error) {
  error_ = std::move(error);
  state_ = error_.empty() ? State::Succeeded : State::Failed;
  state_.notify_all();
}

class Writer {
 public:
  static Writer& Instance() {
    static Writer writer;
    return writer;
  }

  std::shared_ptr<Write> Add(std::filesystem::path path, std::string content, bool keepsPrevious) {
    auto write = std::make_shared<Write>();
    {
      const std::lock_guard lock(mutex_);
      orders_.push_back({write, std::move(path), std::move(content), keepsPrevious});
      last_ = write;
    }
    wake_.notify_one();
    return write;
  }

  std::shared_ptr<Write> Last() {
    const std::lock_guard lock(mutex_);
    return last_;
  }

 private:
  struct Order {
    std::shared_ptr<Write> Result;
    std::filesystem::path Path;
    std::string Content;
    bool KeepsPrevious;
  };

  // What is still in the queue when the program ends is written first.
  void Run(std::stop_token stop) {
    std::unique_lock lock(mutex_);
    while (wake_.wait(lock, stop, [this] { return !orders_.empty(); }) || !orders_.empty()) {
      const Order order = std::move(orders_.front());
      orders_.pop_front();
      lock.unlock();
      order.Result->End(Perform(order));
      lock.lock();
    }
  }

  static std::string Perform(const Order& order) {
    try {
      if (order.KeepsPrevious) KeepPrevious(order.Path);
      const auto result = Files::Write(order.Path, order.Content, Files::Readers::Owner);
      return result ? "" : result.error();
    } catch (const std::exception& problem) {
      return problem.what();
    }
  }

  std::mutex mutex_;
  std::condition_variable_any wake_;
  std::deque<Order> orders_;
  std::shared_ptr<Write> last_;
  std::jthread thread_{[this](std::stop_token stop) { Run(std::move(stop)); }};  // last: uses the others
};

std::shared_ptr<Write> WriteLater(std::filesystem::path path, std::string content, bool keepsPrevious) {
  return Writer::Instance().Add(std::move(path), std::move(content), keepsPrevious);
}

void WaitForWrites() {
  if (const auto last = Writer::Instance().Last()) last->Wait();
}

}  // namespace Quorvel::SaveFile
