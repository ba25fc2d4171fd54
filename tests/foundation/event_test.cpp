/*
 * Covers the order of receivers, firing from inside a receiver, and an event that is destroyed
 * while it is being raised.
 */
#include "foundation/event.h"

#include <gtest/gtest.h>

namespace {

struct Owner {
  JOT_Event<int> event;
};

struct Listener {
  virtual ~Listener() = default;
  virtual void On(int value) { sum += value; }
  int sum = 0;
};
struct Doubler : Listener {
  void On(int value) override { sum += 2 * value; }
};

}  // namespace

TEST(Event, CallsAllInOrderAndOverridesOnce) {
  JOT_Event<int> event;
  EXPECT_FALSE(event.Fire(1));
  Doubler doubler;
  std::vector<int> calls;
  // The call is virtual although it names Listener::On, so 3 adds 6 to the sum.
  event.Attach(static_cast<Listener*>(&doubler), &Listener::On);
  event.Attach([&](int) { calls.push_back(1); });
  event.Attach([&](int) {
    calls.push_back(2);
    // With several receivers a nested call is refused; otherwise calls would hold more than 1 and
    // 2.
    EXPECT_FALSE(event.Fire(9));
    event.Raise(9);
  });
  EXPECT_TRUE(event.Fire(3));
  EXPECT_EQ(doubler.sum, 6);
  EXPECT_EQ(calls, (std::vector{1, 2}));
  event.Enable(false);
  EXPECT_FALSE(event.Fire(3));
}

TEST(Event, LetsItsOnlyReceiverRaiseItAgain) {
  JOT_Event<int> event;
  int calls = 0;
  event.Attach([&](int depth) {
    ++calls;
    if (depth > 0) event.Raise(depth - 1);
  });
  // Depths 3, 2, 1 and 0 make one call each, so four.
  event.Raise(3);
  EXPECT_EQ(calls, 4);
}

TEST(Event, SurvivesItsOwnerBeingDeletedByAReceiver) {
  auto owner = std::make_unique<Owner>();
  int late = 0;
  // This destroys the event in the middle of Raise, which must then leave the second receiver
  // uncalled.
  owner->event.Attach([&](int) { owner.reset(); });
  owner->event.Attach([&](int) { ++late; });
  owner->event.Raise(1);
  EXPECT_EQ(owner, nullptr);
  EXPECT_EQ(late, 0);
}
