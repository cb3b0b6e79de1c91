/*
 * Drives AnalyticsSender and MessageBoxQueue against a real folder, a clock moved by hand and a
 * collector that can accept, refuse or be offline. The sender gathers events into boxes, the queue
 * keeps the boxes in memory and on disk, and a box leaves the queue once it is accepted or refused
 * for good. A second queue on the same folder plays the next run of the program. Events are single
 * capital letters, so the order of delivery can be read from the request bodies.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>

#include <fstream>

#include "sdk/analytics/AnalyticsSender.h"
#include "sdk/common/Log.h"
#include "sdk/common/MainThread.h"

using namespace Kelvora;

namespace {

struct Sender : testing::Test {
  Sender() {
    // The default log level is shared by the whole process, so the destructor sets it to Info for
    // whatever runs next.
    LoggerManager::SetDefaultLogLevel(LogLevel::None);
    // A box closes after 100 ms without a new event, 250 ms after its first event, or when it
    // would pass 200 bytes.
    Settings.IdleSendTimeout = 100;
    Settings.MaxTimeBetweenSend = 250;
    Settings.MaxBytesPerMessageBox.UnsignedBytes = 200;
  }
  ~Sender() override {
    LoggerManager::SetDefaultLogLevel(LogLevel::Info);
    std::filesystem::remove_all(Folder);
  }
  // The clock moves before the frame runs, so whatever has become due is handled within this call.
  // It is one frame, however long the step.
  void Advance(std::int64_t milliseconds) {
    Now += milliseconds;
    Main.Frame();
  }
  void Send(AnalyticsSender& sender, const std::string& bytes, const std::string& subject = "s") {
    sender.SendEvent(UUID::Create(), bytes, 1, subject);
  }
  // Which events reached the collector, in order.
  std::string Taken() const {
    // Padding and the usual subject are lowercase, so capitals stand for events. E is left out,
    // which is why the tests go from D straight to F.
    std::string taken;
    for (const std::string& body : Accepted) {
      for (const char c : body) {
        // The bodies are binary, and isupper is undefined for negative values, hence the cast.
        if (std::isupper(static_cast<unsigned char>(c)) && c != 'E')
          taken += c;  // "Engine" stands in each box
      }
    }
    return taken;
  }

  // The path is fixed when the fixture is built, so a forked child uses the same folder as its
  // parent although its process id differs.
  const std::filesystem::path Folder =
      std::filesystem::temp_directory_path() / fmt::format("boxes-{}", getpid());
  std::int64_t Now = 0;
  MainThread Main{[this] { return Now; }};
  // 0 stands for no connection. Other values are HTTP statuses, and a body is recorded only below
  // 300, so refused boxes leave no trace in Accepted.
  int Status = 200;
  std::vector<std::string> Accepted;
  HttpService Collector = [this](HttpRequest request) {
    if (Status == 0)
      return FailedFuture<HttpResponse>(Main, std::make_exception_ptr(HttpServiceOfflineException()));
    if (Status < 300) Accepted.push_back(request.Body);
    // The future is complete when it is returned, so tests see the outcome of a send without
    // running a frame.
    return CompletedFuture(Main, HttpResponse{Status, {}, {}});
  };
  AnalyticsStatus Reported;
  AnalyticsSettings Settings;
};

}  // namespace

TEST_F(Sender, ClosesABoxWhenItIsQuietOrLateOrFull) {
  MessageBoxQueue queue(Folder, Reported);
  AnalyticsSender sender(queue, Reported, Main, Collector, Settings);
  Send(sender, "A");
  Advance(101);
  EXPECT_EQ(Accepted.size(), 1u);
  // The gaps of 90 ms stay under the idle limit of 100. The third step reaches 270 ms after B,
  // past the limit of 250, so B, C and D go out as one box.
  for (const char* event : {"B", "C", "D"}) {
    Send(sender, event);
    Advance(90);
  }
  EXPECT_EQ(Accepted.size(), 2u) << "at the latest so long after the first one";
  // Two events of 101 bytes don't fit into 200, so a box goes out although no time has passed.
  Send(sender, "F" + std::string(100, 'x'));
  Send(sender, "G" + std::string(100, 'x'));
  EXPECT_EQ(Accepted.size(), 3u);
  // An event with this subject is not sent: after 500 ms, past both time limits, H has neither
  // arrived nor stayed in the queue.
  Send(sender, "H", "AnalyticsEvent.SocialConnect-value");
  Advance(500);
  EXPECT_EQ(Taken(), "ABCDFG");
  EXPECT_EQ(queue.Size(), 0u);
}

TEST_F(Sender, LosesNothingWhileTheCollectorIsAway) {
  // No connection, 503 and 429 are all passing trouble: the box goes back into the queue instead
  // of being dropped.
  for (const int trouble : {0, 503, 429}) {
    Accepted.clear();
    Status = trouble;
    {
      MessageBoxQueue queue(Folder, Reported, {.MemoryCacheSize = 1});
      AnalyticsSender sender(queue, Reported, Main, Collector, Settings);
      int queued = 0;
      const auto counting = sender.OnMessageBoxQueued.Subscribe([&] { ++queued; });
      for (const char* event : {"A", "B", "C"}) {
        Send(sender, event);
        sender.PrepareMessageBox(false);
      }
      EXPECT_EQ(queue.Size(), 3u);
      EXPECT_EQ(queued, 6) << "each new one, and each that came back";
    }  // the program is killed
    // A stray file that is no box must not stop the others, and it has to be gone at the end as
    // well.
    std::ofstream(Folder / "half-a-box") << "x";
    Status = 200;
    MessageBoxQueue queue(Folder, Reported);
    // Creating the sender is enough to start on the stored boxes; no event and no flush is needed.
    AnalyticsSender sender(queue, Reported, Main, Collector, Settings);
    std::string taken = Taken();
    // The order among stored boxes is not the point here, so the letters are sorted.
    std::ranges::sort(taken);
    EXPECT_EQ(taken, "ABC") << trouble;
    EXPECT_TRUE(std::filesystem::is_empty(Folder));
  }
}

TEST_F(Sender, AKilledProgramLosesOnlyWhatWasInNoBox) {
  // SIGKILL runs no destructors, so A and B must have reached the disk by the time
  // PrepareMessageBox returned. C was handed over but never put into a box, and it is lost.
  const pid_t child = ::fork();
  if (child == 0) {
    Status = 0;
    MessageBoxQueue queue(Folder, Reported);
    AnalyticsSender sender(queue, Reported, Main, Collector, Settings);
    for (const char* event : {"A", "B"}) {
      Send(sender, event);
      sender.PrepareMessageBox(false);
    }
    Send(sender, "C");
    ::raise(SIGKILL);
  }
  int status = 0;
  ::waitpid(child, &status, 0);
  // If the child had ended in another way, the check below would prove nothing.
  ASSERT_TRUE(WIFSIGNALED(status));
  MessageBoxQueue queue(Folder, Reported);
  AnalyticsSender sender(queue, Reported, Main, Collector, Settings);
  std::string taken = Taken();
  std::ranges::sort(taken);
  EXPECT_EQ(taken, "AB");
}

TEST_F(Sender, DropsWhatWillNeverBeTakenAndGoesOn) {
  // Unlike 503 or 429, a 400 is final: the box leaves the queue without a second try.
  Status = 400;
  MessageBoxQueue queue(Folder, Reported);
  AnalyticsSender sender(queue, Reported, Main, Collector, Settings);
  Send(sender, "A");
  sender.PrepareMessageBox(false);
  EXPECT_EQ(queue.Size(), 0u);
  Status = 0;
  Send(sender, "B");
  sender.PrepareMessageBox(false);
  std::filesystem::remove_all(Folder);  // the system empties folders
  Status = 200;
  // B is delivered from memory, as its file is gone. Passing true takes up the waiting boxes again
  // after a failure.
  sender.PrepareMessageBox(true);
  EXPECT_EQ(Taken(), "B");
}

// The player has been deleted while the collector was away, or slow.
TEST_F(Sender, SendsNothingMoreOnceItIsClosed) {
  MessageBoxQueue queue(Folder, Reported);
  std::vector<Promise<HttpResponse>> answers;
  const HttpService slow = [&](HttpRequest request) {
    // Recorded when the request is made, not when it is answered, so Taken shows attempts here.
    Accepted.push_back(request.Body);
    return answers.emplace_back(Main).GetFuture();
  };
  AnalyticsSender sender(queue, Reported, Main, slow, Settings);
  // A is on its way and unanswered, B waits in the queue, and C is in no box yet. Closing has to
  // deal with all three.
  for (const char* event : {"A", "B", "C"}) {
    Send(sender, event);
    if (*event != 'C') sender.PrepareMessageBox(false);
  }
  sender.Close();
  // The promise is copied first, because Set may start another request that appends to answers and
  // moves its elements.
  Promise(answers.front()).Set(HttpResponse{503, {}, {}});
  Send(sender, "D");
  Advance(500);
  sender.PrepareMessageBox(true);
  EXPECT_EQ(Taken(), "A");
  EXPECT_TRUE(std::filesystem::is_empty(Folder));
}

TEST_F(Sender, NewBoxesDontWaitForAllThatEarlierRunsLeft) {
  const auto close = [this](AnalyticsSender& sender, const char* event) {
    Send(sender, event);
    sender.PrepareMessageBox(false);
  };
  Status = 0;
  {
    MessageBoxQueue queue(Folder, Reported);
    AnalyticsSender sender(queue, Reported, Main, Collector, Settings);
    for (const char* event : {"A", "B"}) close(sender, event);
  }
  // Both files were written at nearly the same moment, so their times are set apart to make the
  // age, and with it the order, certain.
  for (const auto& file : std::filesystem::directory_iterator(Folder)) {  // A is the older one
    std::ifstream content(file.path());
    const bool isFirst = std::string(std::istreambuf_iterator(content), {}).contains('A');
    std::filesystem::last_write_time(
        file.path(), std::filesystem::file_time_type::clock::now() - std::chrono::hours(isFirst ? 2 : 1));
  }
  MessageBoxQueue queue(Folder, Reported);
  std::vector<Promise<HttpResponse>> answers;
  const HttpService slow = [&](HttpRequest request) {
    Accepted.push_back(request.Body);
    return answers.emplace_back(Main).GetFuture();
  };
  AnalyticsSender sender(queue, Reported, Main, slow, Settings);
  // A is already on its way when C is boxed, so the expected order is A, then the new C, then the
  // older B.
  close(sender, "C");
  // The bound is read anew each time, since an answer lets the next request append to answers.
  for (std::size_t i = 0; i < 3 && i < answers.size(); ++i)
    Promise(answers[i]).Set(HttpResponse{200, {}, {}});
  EXPECT_EQ(Taken(), "ACB");
  EXPECT_EQ(queue.Size(), 0u);
}

TEST_F(Sender, BoxesFromTheDiskFillTheMemoryToo) {
  // Each temporary queue dies at the end of its statement and leaves one file behind.
  for (int i = 0; i < 2; ++i) MessageBoxQueue(Folder, Reported).Enqueue({UUID::Create().ToGuid(), "x"});
  MessageBoxQueue queue(Folder, Reported, {.MemoryCacheSize = 1});
  EXPECT_EQ(Reported.Memory(), AnalyticsStatusMemory::Available);
  // Opening the queue loads no box. Peek brings the first one into memory, and with a cache of 1
  // that fills it.
  ASSERT_TRUE(queue.Peek());
  EXPECT_EQ(Reported.Memory(), AnalyticsStatusMemory::Full);
}

TEST_F(Sender, AFullDiskDoesntFillTheMemory) {
  Status = 0;
  // The limit is checked against the bytes already stored, so the first box gets in although it is
  // larger than 1 byte. B and C stay in memory, and D and F are lost with a single error.
  MessageBoxQueue queue(Folder, Reported, {.MemoryCacheSize = 2, .MaxStorageBytes = 1});
  AnalyticsSender sender(queue, Reported, Main, Collector, Settings);
  int errors = 0;
  const auto counting = sender.OnSenderError.Subscribe([&](const std::string&) { ++errors; });
  for (const char* event : {"A", "B", "C", "D", "F"}) {
    Send(sender, event);
    sender.PrepareMessageBox(false);
  }
  EXPECT_EQ(queue.Size(), 3u) << "one on the disk, two in memory";
  EXPECT_EQ(errors, 1);
}

TEST_F(Sender, WhoeverFlushesWhenTheStatusChangesLosesNothing) {
  MessageBoxQueue queue(Folder, Reported, {.MaxStorageBytes = 1});  // full with the first box
  std::vector<Promise<HttpResponse>> answers;
  const HttpService slow = [&](HttpRequest request) {
    Accepted.push_back(request.Body);
    return answers.emplace_back(Main).GetFuture();
  };
  AnalyticsSender sender(queue, Reported, Main, slow, Settings);
  // The handler calls back into the sender while the sender or the queue is still at work. Such a
  // nested flush must neither skip a box nor send one twice.
  const auto flushing = Reported.AddHandler([&](const AnalyticsStatus&) { sender.PrepareMessageBox(true); });
  for (const char* event : {"A", "B", "C"}) {
    Send(sender, event);
    sender.PrepareMessageBox(false);
  }
  // The cap of 10 ends the loop even if boxes were sent again and again. The refused A goes behind
  // B and C, hence "ABCA".
  for (std::size_t i = 0; i < answers.size() && i < 10; ++i)
    Promise(answers[i]).Set(HttpResponse{i == 0 ? 503 : 200, {}, {}});
  EXPECT_EQ(Taken(), "ABCA") << "the first one was refused once";
  EXPECT_EQ(queue.Size(), 0u);
}

TEST_F(Sender, AFlushWhileALostBoxMakesRoomSendsNothingTwice) {
  MessageBoxQueue queue(Folder, Reported, {.MemoryCacheSize = 0, .MaxStorageBytes = 3});
  // Each box is one byte, so A, B and C fill the 3 bytes, and without a memory cache D has nowhere
  // to go.
  for (const char* name : {"A", "B", "C", "D"}) queue.Enqueue({name, name});  // no room for the last
  std::vector<Promise<HttpResponse>> answers;
  const HttpService slow = [&](HttpRequest request) {
    Accepted.push_back(request.Body);
    return answers.emplace_back(Main).GetFuture();
  };
  AnalyticsSender sender(queue, Reported, Main, slow, Settings);
  Promise(answers[0]).Set(HttpResponse{503, {}, {}});
  // Finding B gone frees its byte, which changes the status and flushes again in the middle of the
  // outer flush. C must still go out once; it stays unanswered, so A is not tried again.
  std::filesystem::remove(Folder / "B");
  const auto flushing = Reported.AddHandler([&](const AnalyticsStatus&) { sender.PrepareMessageBox(true); });
  sender.PrepareMessageBox(true);
  EXPECT_EQ(Taken(), "AC");
}

TEST_F(Sender, TellsOfABoxFileThatCantBeReadOrDeletedAndLosesNoOther) {
  MessageBoxQueue queue(Folder, Reported, {.MemoryCacheSize = 1});
  std::vector<std::string> errors, dequeued;
  const auto hearing = queue.OnQueueError.Subscribe([&](const std::string& text) { errors.push_back(text); });
  const auto leaving = queue.OnMessageBoxDequeued.Subscribe(
      [&](const AvroMessageBox& box) { dequeued.push_back(box.AvroBytes); });
  for (const char* name : {"stuck", "gone", "unreadable", "sound"}) queue.Enqueue({name, name});
  // "stuck" is held in memory and can be read, but its path becomes a folder with something in it,
  // which can't be deleted. "unreadable" becomes an empty folder, which can't be read but can be
  // deleted. "gone" is merely missing and raises no error.
  for (const char* name : {"stuck", "unreadable", "gone"}) std::filesystem::remove(Folder / name);
  for (const char* name : {"stuck/inside", "unreadable"}) std::filesystem::create_directories(Folder / name);
  while (queue.Peek()) queue.Dequeue();
  EXPECT_EQ(errors,
            (std::vector{"An error occurred deleteing MessageBox file " + (Folder / "stuck").string(),
                         "There was a problem reading MessageBox file " + (Folder / "unreadable").string()}));
  EXPECT_FALSE(queue.Enabled()) << "the next file might fail for the same passing cause";
  EXPECT_TRUE(std::filesystem::exists(Folder / "sound"));
  // Once the queue is on again, it goes on behind the unreadable entry, so Dequeue reaches
  // "sound".
  queue.SetEnabled(true);
  queue.Dequeue();
  EXPECT_EQ(dequeued, (std::vector<std::string>{"stuck", "sound"}));
  EXPECT_FALSE(std::filesystem::exists(Folder / "unreadable"));
  EXPECT_EQ(queue.StorageBytesUsed(), 0u);
}

TEST_F(Sender, AStoreThatIsOffTakesAndGivesNothing) {
  MessageBoxQueue queue(Folder, Reported, {.MemoryCacheSize = 1});
  for (const char* name : {"a", "b"}) queue.Enqueue({name, name});
  // This switches off the disk, not the memory: "a" is cached and can still leave, while "b" would
  // have to be read from its file and stays.
  queue.SetEnabled(false);
  queue.Enqueue({"c", "c"});
  EXPECT_FALSE(std::filesystem::exists(Folder / "c"));
  while (queue.Peek()) queue.Dequeue();
  queue.SetEnabled(true);
  EXPECT_EQ(queue.StorageBytesUsed(), 1u);
  ASSERT_TRUE(queue.Peek());
  EXPECT_EQ(queue.Peek()->Id, "b");
}

TEST_F(Sender, AStoreInMemoryHasNoLimit) {
  // Both limits are 1, yet three boxes are kept, since dropping one without a disk would lose it.
  auto queue = MessageBoxQueue::InMemory(Reported, {.MemoryCacheSize = 1, .MaxStorageBytes = 1});
  for (const char* name : {"a", "b", "c"}) queue.Enqueue({name, name});
  // Moves the first box behind the others, so "abc" becomes "bca".
  queue.MoveToEnd();
  EXPECT_EQ(queue.StorageBytesUsed(), 3u);
  std::string order;
  for (; queue.Peek(); queue.Dequeue()) order += queue.Peek()->AvroBytes;
  EXPECT_EQ(order, "bca");
}
