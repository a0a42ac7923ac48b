// Who hears what about signature fields, also when observers come and go or fail on the way.
#include <gtest/gtest.h>

#include <string>

#include "host/test/driver.h"
#include "plugin/core/notification_server.h"
#include "plugin/core/verane.h"
#include "plugin/foundation/base/atoms.h"
#include "plugin/foundation/cos/cos_document.h"

namespace {

// Taken anew for each test, and global because the observers' actions can't capture anything.
CNotificationServer* server;
std::string calls;

// The address of an observer is handed to the server as its data, so it has to live as long as it
// is registered. `id` is needed to unregister it.
struct Observer {
  char name;
  void (*action)() = [] {};
  i32 id = 0;
};

// The name is noted before the action runs, so an observer that throws or unregisters itself is
// still seen.
void notify(VRNotification*, void* data) {
  const auto& observer = *static_cast<Observer*>(data);
  calls += observer.name;
  observer.action();
}

// Throws on purpose: the broadcast is expected to end with the first error, such as 77, and not
// with kErrFailed from here.
void hearOfFailure(i32 code, VRNotification*, void* data) {
  calls += std::string("(") + static_cast<Observer*>(data)->name + " " + std::to_string(code) + ")";
  throw HostError{kErrFailed};
}

void add(Observer& observer) {
  observer.id = server->RegisterObserver(kSigDidSign, notify, hearOfFailure, &observer);
}

// Gives the whole course as one text: letters for those told, brackets for those who heard of a
// failure, and "!" with the code if the broadcast threw.
std::string broadcast() {
  calls.clear();
  try {
    server->NotificationServerBroadcast(kSigDidSign, static_cast<_t_PDDoc*>(nullptr));
  } catch (const HostError& error) {
    calls += "!" + std::to_string(error.code);
  }
  return calls;
}

Observer a{'a'}, b{'b'}, c{'c'}, d{'d'};

class Observers : public testing::Test {
 protected:
  // Registers a, b and c, so they have the ids 1 to 3 when a test begins.
  Observers() {
    EXPECT_TRUE(hostTest_Start({""}));
    server = gpMain->GetNotificationServer();
    for (Observer* one : {&a, &b, &c}) add(*one);
  }
  ~Observers() override { hostTest_End(); }
};

}  // namespace

TEST_F(Observers, AreToldInOrder) {
  EXPECT_EQ(a.id, 1);
  EXPECT_EQ(c.id, 3);
  EXPECT_EQ(broadcast(), "abc");
  server->UnregisterObserver(kSigDidSign, b.id);
  EXPECT_EQ(broadcast(), "ac");
  EXPECT_THROW(server->UnregisterObserver(kSigDidSign, b.id), HostError);
  add(b);
  EXPECT_EQ(b.id, 4) << "never used again";
  // Registered again, b stands at the end and not in its old place.
  EXPECT_EQ(broadcast(), "acb");

  // A kind beyond the last one is answered with -1 and ignored when unregistering, whereas an
  // unknown id in a valid list throws.
  EXPECT_EQ(server->RegisterObserver(kSigClearFailed + 1, notify, nullptr, nullptr), -1);
  server->UnregisterObserver(kSigClearFailed + 1, 1);
}

// In the first round a removes itself and b and adds d. The removed b is no longer told, c still
// is, and d has to wait for the next broadcast.
TEST_F(Observers, ComeAndGoWhileOthersAreTold) {
  a.action = [] {
    server->UnregisterObserver(kSigDidSign, a.id);
    server->UnregisterObserver(kSigDidSign, b.id);
    add(d);
  };
  EXPECT_EQ(broadcast(), "ac");
  EXPECT_EQ(broadcast(), "cd");
}

TEST_F(Observers, StopTheOthersWhenTheyFail) {
  b.action = [] { throw HostError{77}; };
  // c is never reached. Those already told, including the one that failed, hear of the failure in
  // order, and then the error is thrown on.
  EXPECT_EQ(broadcast(), "ab(a 77)(b 77)!77");
  b.action = [] {
    server->UnregisterObserver(kSigDidSign, a.id);
    throw HostError{78};
  };
  // a was told but has been unregistered since, so only b hears of the failure.
  EXPECT_EQ(broadcast(), "ab(b 78)!78");
}

TEST_F(Observers, GetTheFieldWithItsValue) {
  static VRNotification last;
  server->RegisterObserver(
      kSigFieldAdded, [](VRNotification* notification, void*) { last = *notification; }, nullptr, nullptr);
  CPDDoc document;
  document.create();
  const CCosDoc objects = document.getCosDoc();
  const CCosDict field = objects.newDict(1, true);
  const CosObj value = objects.newDict(0);
  field.put(V_K, value);

  // Only the field is passed. The server finds the document and the value from it.
  server->NotificationServerBroadcast(kSigFieldAdded, field);
  EXPECT_EQ(last.size, sizeof last);
  EXPECT_EQ(last.doc, document);
  EXPECT_EQ(last.cosDoc, objects);
  EXPECT_EQ(last.field, field);
  EXPECT_EQ(last.value, field.get(V_K));
  // An integer has no value entry to look up, so the value stays empty instead of causing an
  // error.
  server->NotificationServerBroadcast(kSigFieldAdded, document, objects.newInteger(1));
  EXPECT_EQ(last.value, CosObj());
  server->NotificationServerBroadcast(kSigFieldAdded, document);
  EXPECT_EQ(last.field, CosObj());
  document.close();
}

// Tries a list for two observers both ways: a third one is refused with an error, or it pushes out
// the oldest.
TEST_F(Observers, OfAFullListAreRefusedOrReplaceTheOldest) {
  for (const bool dropsOldest : {false, true}) {
    // Replaces the list that the fixture filled, so its a, b and c are no longer told.
    server->NotificationServerNew(kSigDidSign, 2, dropsOldest);
    add(a);
    add(b);
    if (dropsOldest) {
      add(c);
      // a has already been pushed out by c, and unregistering it is still expected to pass without
      // an error.
      server->UnregisterObserver(kSigDidSign, a.id);
    } else {
      EXPECT_THROW(add(c), HostError);
    }
    EXPECT_EQ(broadcast(), dropsOldest ? "bc" : "ab");
  }
}
