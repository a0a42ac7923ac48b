// What page contents, elements, colour spaces, encodings and fonts have in common: callers count references.
#pragma once

#include <utility>

#include "host/api/types.h"

namespace host {

// The first base of every such object, for callers hand it over without its type.
struct CountedObject {
  i32 references = 1;  // the maker's

  CountedObject() = default;
  CountedObject(const CountedObject&) = delete;
  CountedObject& operator=(const CountedObject&) = delete;
  virtual ~CountedObject() = default;
  virtual i32 type() const { return 0; }  // of an element
};

void acquire(CountedObject* object);
void release(CountedObject* object);

// Holds one reference.
template <class T>
class Counting {
 public:
  Counting() = default;
  // Takes over the caller's reference.
  explicit Counting(T* object) : object_(object) {}
  Counting(Counting&& other) noexcept : object_(other.object_) { other.object_ = nullptr; }
  Counting& operator=(Counting other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }
  ~Counting() { release(object_); }

  static Counting share(T* object) {
    acquire(object);
    return Counting(object);
  }
  T* get() const { return object_; }
  // The caller's from now on.
  T* detach() { return std::exchange(object_, nullptr); }
  T* operator->() const { return object_; }
  explicit operator bool() const { return object_; }

 private:
  T* object_ = nullptr;
};

}  // namespace host
