#include "base/WebClient.h"

#include <curl/curl.h>

#include "base/Clock.h"
#include "base/Log.h"

namespace Quorvel {
namespace {

constexpr int mostRedirects = 10;
constexpr long connectionsToOneHost = 6;
constexpr long longestSilenceSeconds = 20;
// Servers end connections that rest, most after 5 seconds or more. What is sent in that moment is lost.
constexpr long longestRestSeconds = 3;

// A line break in a header would start another one.
bool IsHeader(std::string_view name, std::string_view value) {
  const auto isControl = [](char c) { return (static_cast<unsigned char>(c) < 32 && c != '\t') || c == 127; };
  const auto isNoName = [&](char c) { return isControl(c) || c == ':' || c == ' ' || c == '\t'; };
  return !name.empty() && std::ranges::none_of(name, isNoName) && std::ranges::none_of(value, isControl);
}

std::string_view Trimmed(std::string_view text) {
  const std::size_t first = text.find_first_not_of(" \t\r\n");
  if (first == std::string_view::npos) return {};
  return text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

// One exchange with a server. Lives on the network thread.
class Transfer {
 public:
  Transfer(std::uint64_t id, WebRequest request)
      : Id(id), request_(std::move(request)), started_(Clock::Steady()) {}

  const std::uint64_t Id;
  WebAnswer Answer;

  // None when the request can't be sent; Answer says why.
  CURL* Begin() {
    const auto address = WebAddress::Parse(request_.Address);
    if (!address) return Refuse("no address of a server");
    if (address->Scheme != "https" && !(address->Scheme == "http" && address->IsThisMachine()))
      return Refuse("only https leaves this machine");
    if (!MakeHeaders()) return Refuse("a header holds control characters");
    handle_.reset(curl_easy_init());
    if (!handle_) return Refuse("no memory for a transfer");
    SetOptions(*address);
    return handle_.get();
  }

  // A following request when the answer redirects within its host; else Answer is complete.
  CURL* Finish(CURLcode result) {
    long status = 0;
    curl_easy_getinfo(handle_.get(), CURLINFO_RESPONSE_CODE, &status);
    if (result != CURLE_OK) {
      std::string reason = Answer.Error.empty() ? curl_easy_strerror(result) : std::move(Answer.Error);
      Answer = {.Error = std::move(reason), .TimedOut = result == CURLE_OPERATION_TIMEDOUT};
      return nullptr;
    }
    Answer.Status = static_cast<int>(status);
    return FindRedirect() ? Begin() : nullptr;
  }

 private:
  CURL* Refuse(std::string reason) {
    Answer = {.Error = std::move(reason), .NotSent = true};
    return nullptr;
  }

  bool MakeHeaders() {
    headers_.reset();
    const auto add = [this](const std::string& line) {
      curl_slist* longer = curl_slist_append(headers_.get(), line.c_str());
      if (!headers_) headers_.reset(longer);
    };
    for (const auto& [name, value] : request_.Headers) {
      if (!IsHeader(name, value)) return false;
      add(Trimmed(value).empty() ? name + ";" : name + ": " + value);
    }
    if (!request_.Headers.contains("Content-Type")) add("Content-Type:");  // else the library invents one
    if (!request_.Headers.contains("Expect")) add("Expect:");              // long bodies would wait for a nod
    return true;
  }

  void SetOptions(const WebAddress& address) {
    CURL* handle = handle_.get();
    curl_easy_setopt(handle, CURLOPT_PRIVATE, this);
    curl_easy_setopt(handle, CURLOPT_URL, request_.Address.c_str());
    curl_easy_setopt(handle, CURLOPT_HTTPHEADER, headers_.get());
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "http,https");
    // With HTTP/2 a time limit ends the request alone: a dead connection stays, and gets the next one.
    curl_easy_setopt(handle, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);   // else dropping a request waits for the name lookup
    curl_easy_setopt(handle, CURLOPT_CAPATH, nullptr);  // else each connection reads all root certificates
    if (address.IsThisMachine()) curl_easy_setopt(handle, CURLOPT_PROXY, "");
    if (request_.Method == "HEAD") {
      curl_easy_setopt(handle, CURLOPT_NOBODY, 1L);
    } else if (request_.Method != "GET" || !request_.Body.empty()) {
      curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request_.Body.size()));
      curl_easy_setopt(handle, CURLOPT_POSTFIELDS, request_.Body.c_str());
      curl_easy_setopt(handle, CURLOPT_CUSTOMREQUEST, request_.Method.c_str());
    }
    if (request_.Method != "GET" && request_.Method != "HEAD" &&
        !request_.Headers.contains("Idempotency-Key")) {
      curl_easy_setopt(handle, CURLOPT_PREREQFUNCTION, &Transfer::MaySend);
      curl_easy_setopt(handle, CURLOPT_PREREQDATA, this);
      curl_easy_setopt(handle, CURLOPT_MAXAGE_CONN, longestRestSeconds);
    }
    if (request_.TimeoutSeconds > 0) {
      const std::int64_t left = request_.TimeoutSeconds * std::int64_t{1000} - (Clock::Steady() - started_);
      curl_easy_setopt(handle, CURLOPT_TIMEOUT_MS, static_cast<long>(std::max<std::int64_t>(left, 1)));
    }
    if (request_.Received) {  // long ones: on a dead connection nobody waits for the whole time
      curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, longestSilenceSeconds);
      curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, longestSilenceSeconds);
      curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
    }
    curl_easy_setopt(handle, CURLOPT_HEADERFUNCTION, &Transfer::TakeHeader);
    curl_easy_setopt(handle, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, &Transfer::TakeBody);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, this);
  }

  // The library sends a request again when a kept connection breaks before the answer. The server may have
  // done what it asks by then: a purchase would be paid twice.
  static int MaySend(void* transfer, char*, char*, int, int) {
    Transfer& self = *static_cast<Transfer*>(transfer);
    if (!std::exchange(self.wasSent_, true)) return CURL_PREREQFUNC_OK;
    self.Answer.Error = "the connection broke before the answer";
    return CURL_PREREQFUNC_ABORT;
  }

  // Another host would get the caller's keys, and a redirected POST arrives without its body.
  bool FindRedirect() {
    const bool mayFollow = request_.Method == "GET" || request_.Method == "HEAD";
    char* target = nullptr;
    curl_easy_getinfo(handle_.get(), CURLINFO_REDIRECT_URL, &target);
    if (!mayFollow || !target || redirects_ == mostRedirects) return false;
    const auto from = WebAddress::Parse(request_.Address), to = WebAddress::Parse(target);
    if (!from || !to || !to->HasSameServer(*from)) return false;
    ++redirects_;
    request_.Address = target;
    Answer = {};
    return true;
  }

  static std::size_t TakeHeader(char* bytes, std::size_t, std::size_t size, void* transfer) {
    HttpHeaders& headers = static_cast<Transfer*>(transfer)->Answer.Headers;
    const std::string_view line(bytes, size);
    const std::size_t colon = line.find(':');
    if (line.starts_with("HTTP/")) {
      headers.clear();  // what came before belongs to an interim answer
    } else if (colon != std::string_view::npos) {
      const std::string_view value = Trimmed(line.substr(colon + 1));
      const auto [place, isNew] = headers.try_emplace(std::string(Trimmed(line.substr(0, colon))), value);
      if (!isNew) place->second.append(", ").append(value);
    }
    return size;
  }

  static std::size_t TakeBody(char* bytes, std::size_t, std::size_t size, void* transfer) {
    const WebRequest& request = static_cast<Transfer*>(transfer)->request_;
    WebAnswer& answer = static_cast<Transfer*>(transfer)->Answer;
    if (answer.Body.size() + size > request.LongestBody) {
      answer.Error = fmt::format("the answer is longer than {} bytes", request.LongestBody);
      return 0;
    }
    answer.Body.append(bytes, size);
    if (request.Received) *request.Received = answer.Body.size();
    return size;
  }

  WebRequest request_;
  const std::int64_t started_;
  int redirects_ = 0;
  bool wasSent_ = false;
  std::unique_ptr<curl_slist, void (*)(curl_slist*)> headers_{nullptr, curl_slist_free_all};
  std::unique_ptr<CURL, void (*)(CURL*)> handle_{nullptr, curl_easy_cleanup};
};

}  // namespace

// The thread's side. What crosses over lies under the lock; the transfers themselves are the thread's own.
class WebClient::Network {
 public:
  Network() : multi_(MakeMulti()), thread_([this] { Run(); }) {}
  ~Network() {
    Tell([this] { quits_ = true; });
    thread_.join();
    transfers_.clear();
    curl_multi_cleanup(multi_);
  }

  void Start(std::unique_ptr<Transfer> transfer) {
    Tell([&] { started_.push_back(std::move(transfer)); });
  }
  void Abort(std::uint64_t id) {
    Tell([&] { aborted_.push_back(id); });
  }
  std::vector<std::pair<std::uint64_t, WebAnswer>> TakeArrived() {
    const std::lock_guard guard(lock_);
    return std::exchange(arrived_, {});
  }

 private:
  static CURLM* MakeMulti() {
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    CURLM* multi = ready == CURLE_OK ? curl_multi_init() : nullptr;
    if (!multi) throw std::runtime_error("the network library does not start");
    curl_multi_setopt(multi, CURLMOPT_MAX_HOST_CONNECTIONS, connectionsToOneHost);
    return multi;
  }

  template <class F>
  void Tell(F&& change) {
    {
      const std::lock_guard guard(lock_);
      change();
    }
    curl_multi_wakeup(multi_);
  }

  void Run() {
    while (TakeOrders()) {
      int running = 0;
      curl_multi_perform(multi_, &running);
      int left = 0;
      while (const CURLMsg* message = curl_multi_info_read(multi_, &left))
        if (message->msg == CURLMSG_DONE) End(message->easy_handle, message->data.result);
      curl_multi_poll(multi_, nullptr, 0, 60'000, nullptr);  // until something moves, or Tell wakes it
    }
    for (const auto& [id, running] : transfers_) curl_multi_remove_handle(multi_, running.Handle);
  }

  bool TakeOrders() {
    std::vector<std::unique_ptr<Transfer>> started;
    std::vector<std::uint64_t> aborted;
    {
      const std::lock_guard guard(lock_);
      if (quits_) return false;
      started.swap(started_);
      aborted.swap(aborted_);
    }
    for (auto& transfer : started) {
      CURL* handle = transfer->Begin();
      Go(std::move(transfer), handle);
    }
    for (const std::uint64_t id : aborted) {
      const auto place = transfers_.find(id);
      if (place == transfers_.end()) continue;
      curl_multi_remove_handle(multi_, place->second.Handle);
      transfers_.erase(place);
    }
    return true;
  }

  // Without a handle the transfer is over.
  void Go(std::unique_ptr<Transfer> transfer, CURL* handle) {
    if (handle) {
      curl_multi_add_handle(multi_, handle);
      const std::uint64_t id = transfer->Id;
      transfers_[id] = {std::move(transfer), handle};
    } else {
      const std::lock_guard guard(lock_);
      arrived_.emplace_back(transfer->Id, std::move(transfer->Answer));
    }
  }

  void End(CURL* handle, CURLcode result) {
    Transfer* ended = nullptr;
    curl_easy_getinfo(handle, CURLINFO_PRIVATE, &ended);
    curl_multi_remove_handle(multi_, handle);
    auto transfer = std::move(transfers_.extract(ended->Id).mapped().Owner);
    CURL* next = transfer->Finish(result);
    Go(std::move(transfer), next);
  }

  struct Running {
    std::unique_ptr<Transfer> Owner;
    CURL* Handle = nullptr;
  };

  std::mutex lock_;
  std::vector<std::unique_ptr<Transfer>> started_;
  std::vector<std::uint64_t> aborted_;
  std::vector<std::pair<std::uint64_t, WebAnswer>> arrived_;
  bool quits_ = false;

  CURLM* const multi_;
  std::unordered_map<std::uint64_t, Running> transfers_;
  std::thread thread_;  // last: it uses all of the above
};

WebClient::WebClient() = default;
WebClient::~WebClient() = default;

std::uint64_t WebClient::Send(WebRequest request, std::function<void(WebAnswer)> done) {
  if (!network_) network_ = std::make_unique<Network>();
  waiting_[++last_] = std::move(done);
  network_->Start(std::make_unique<Transfer>(last_, std::move(request)));
  return last_;
}

void WebClient::Abort(std::uint64_t request) {
  if (waiting_.erase(request)) network_->Abort(request);
}

void WebClient::Frame() {
  if (waiting_.empty()) return;
  for (auto& [id, answer] : network_->TakeArrived()) {
    const auto waiting = waiting_.extract(id);  // empty when an earlier handler has aborted it
    if (waiting) Guarded("web answer", [&] { waiting.mapped()(std::move(answer)); });
  }
}

}  // namespace Quorvel
