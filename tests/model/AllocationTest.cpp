// Sanitizers bring operators of their own.
#if !__has_feature(address_sanitizer) && !__has_feature(thread_sanitizer)
#include <new>

#include "tests/model/Play.h"

using namespace Quorvel;
using namespace Quorvel::Testing;

namespace {

thread_local int allocations = 0;

void* Allocate(std::size_t size) {
  ++allocations;
  if (void* memory = std::malloc(std::max<std::size_t>(size, 1))) return memory;
  throw std::bad_alloc();
}

}  // namespace

void* operator new(std::size_t size) { return Allocate(size); }
void* operator new[](std::size_t size) { return Allocate(size); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete[](void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
void operator delete[](void* memory, std::size_t) noexcept { std::free(memory); }

TEST(Dealing, NeedsNoMemoryForTheCandidatesItTries) {
  BoardBuilder board;
  for (const Number number : {Number::N2, Number::N5, Number::N8, Number::J}) board.Value(number);
  TestGame test(board.Board);
  test.Parameters.artParameter.IsLowerBoundActive = true;  // nothing is cleared, so draws look for help
  Game& game = test.Start();
  for (int draw = 0; draw < 5; ++draw) {
    const int before = allocations;
    game.DrawStockCard();
    EXPECT_LT(allocations - before, 30);  // of the card and its records; more than 40 values were tried
  }
}

#endif
