#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include "base/Files.h"
#include "base/Random.h"
#include "sdk/common/HttpCache.h"
#include "sdk/common/Log.h"
#include "sdk/common/MainThread.h"
#include "sdk/common/more/PersistentHttpService.h"
#include "sdk/common/more/StorageQueue.h"

// What the libraries keep on disk, when the program is killed at any moment and when the disk is full.
using namespace Kelvora;

namespace {

namespace fs = std::filesystem;

struct Disk {
  explicit Disk(fs::path folder) : Folder(std::move(folder)) {}
  HttpService Persistent() {
    const HttpService inner = [this](HttpRequest request) {
      Sent.push_back(std::move(request));
      return Answers.emplace_back(Main).GetFuture();
    };
    return PersistentHttpService(Main, inner, Folder / "requests");
  }
  const fs::path Folder;
  MainThread Main;
  HttpCache Cache{Folder / "cache", Main, {}};
  StorageDictionary Storage{Folder, "texts"};
  StorageQueue<int> Queue{Storage, "queue"};
  std::vector<HttpRequest> Sent;
  std::vector<Promise<HttpResponse>> Answers;
};

// As long as its number says, and of one letter.
std::string BodyOf(int number) {
  return std::string(static_cast<std::size_t>(number % 9) * 2'000 + 1, static_cast<char>('a' + number % 26));
}

[[noreturn]] void WriteUntilKilled(const fs::path& folder, int output) {
  Disk disk(folder);
  const HttpService http = disk.Persistent();
  for (int number = std::stoi(disk.Storage.Get("number").value_or("0")) + 1;; ++number) {
    const std::string name = std::to_string(number);
    disk.Cache.Put("page " + std::to_string(number % 5),
                   {.ETag = name, .Response = {.StatusCode = 200, .Headers = {}, .Body = BodyOf(number)}});
    disk.Queue.Enqueue(number);
    disk.Storage.Set("number", name);
    while (disk.Queue.Peek() < number - 5) disk.Queue.Dequeue();
    static_cast<void>(http({.Method = HttpRequestMethod::POST, .Uri = name, .Body = BodyOf(number)}));
    if (number % 3 != 0) disk.Answers.back().Set(200);
    if (::write(output, &number, sizeof number) != sizeof number) ::_exit(1);
  }
}

// No file takes another byte.
struct FullDisk {
  FullDisk() {
    ::signal(SIGXFSZ, SIG_IGN);
    ::getrlimit(RLIMIT_FSIZE, &before_);
    const rlimit none{0, before_.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &none);
  }
  ~FullDisk() { ::setrlimit(RLIMIT_FSIZE, &before_); }
  rlimit before_{};
};

}  // namespace

// Runs in a process of its own, started below: one that has no threads may fork.
TEST(WriteUntilKilled, DISABLED_Rounds) {
  const char* folder = ::getenv("DISK_FOLDER");
  if (!folder) GTEST_SKIP() << "needs a folder";
  Quorvel::Random random(7);
  int reported = 0;
  for (int round = 0; round < 25; ++round) {
    int pipe[2];
    ASSERT_EQ(::pipe(pipe), 0);
    const pid_t child = ::fork();
    if (child == 0) WriteUntilKilled(folder, pipe[1]);
    ::close(pipe[1]);
    if (round % 2 == 0) {
      ASSERT_EQ(::read(pipe[0], &reported, sizeof reported), static_cast<ssize_t>(sizeof reported));
    }
    ::usleep(static_cast<useconds_t>(random.Next(0, 5'000)));
    ::kill(child, SIGKILL);
    int status = 0;
    ::waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status)) << "round " << round << ": it ended by itself";
    for (int number = 0; ::read(pipe[0], &number, sizeof number) == sizeof number;) reported = number;
    ::close(pipe[0]);

    Disk disk(folder);
    for (int page = 0; page < 5; ++page) {
      const auto entry = disk.Cache.Get("page " + std::to_string(page));
      ASSERT_TRUE(!entry || entry->Response.Body == BodyOf(std::stoi(*entry->ETag))) << "half an answer";
    }
    ASSERT_GE(std::stoi(disk.Storage.Get("number").value_or("0")), reported);
    ASSERT_GE(disk.Queue.Peek().value_or(0), reported - 5);
    disk.Persistent();
    for (std::size_t i = 0; i < disk.Sent.size(); ++i) {
      ASSERT_EQ(disk.Sent[i].Body, BodyOf(std::stoi(disk.Sent[i].Uri))) << "half a request";
      disk.Answers[i].Set(200);
    }
    ASSERT_TRUE(fs::is_empty(disk.Folder / "requests")) << "round " << round;
  }
}

TEST(Disk, KeepsWholeThingsWhenTheProgramIsKilled) {
  const fs::path folder = fs::temp_directory_path() / fmt::format("sdk-disk-{}", ::getpid());
  const pid_t child = ::fork();
  if (child == 0) {
    ::setenv("DISK_FOLDER", folder.c_str(), 1);
    ::execl("/proc/self/exe", "test", "--gtest_also_run_disabled_tests", "--gtest_brief=1",
            "--gtest_filter=WriteUntilKilled.DISABLED_Rounds", nullptr);
    ::_exit(1);
  }
  int status = 0;
  ::waitpid(child, &status, 0);
  EXPECT_EQ(status, 0);
  EXPECT_GT(std::stoi(StorageDictionary(folder, "texts").Get("number").value_or("0")), 12);
  fs::remove_all(folder);
}

TEST(Disk, WritesLaterWhatItHadNoRoomFor) {
  const fs::path folder = fs::temp_directory_path() / fmt::format("sdk-full-{}", ::getpid());
  using Map = StorageDictionary::Map;
  LoggerManager::SetDefaultLogLevel(LogLevel::None);
  {
    Disk disk(folder);
    const HttpService http = disk.Persistent();
    disk.Storage.Set("a", "old");
    disk.Cache.Put("page", {.Response = {.StatusCode = 200, .Headers = {}, .Body = "old"}});
    {
      const FullDisk full;
      disk.Storage.Set("a", "new"), disk.Storage.Set("b", "1"), disk.Storage.Set("c", "2");
      disk.Storage.Remove("c");
      disk.Cache.Put("page", {.Response = {.StatusCode = 200, .Headers = {}, .Body = "new"}});
      EXPECT_TRUE(http({.Uri = "https://a.example/"}).Exception()) << "it could be lost";
    }
    EXPECT_TRUE(disk.Sent.empty());
    EXPECT_FALSE(disk.Cache.Get("page")) << "neither the old one nor half of the new one";
    EXPECT_EQ(StorageDictionary(folder, "texts").Entries(), (Map{{"a", "old"}}));
    disk.Storage.Set("b", "1");
  }
  EXPECT_EQ(StorageDictionary(folder, "texts").Entries(), (Map{{"a", "new"}, {"b", "1"}}));
  EXPECT_TRUE(fs::is_empty(folder / "requests"));
  LoggerManager::SetDefaultLogLevel(LogLevel::Info);
  fs::remove_all(folder);
}
