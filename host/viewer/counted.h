// Objects that host and plug-ins hold together: the last reference that goes deletes them.
#pragma once

#include <utility>

namespace host {

// A new object has one reference, its maker's.
struct Counted {
  int references = 1;
};

template <class Object>
void release(Object* object) {
  if (object && --object->references == 0) delete object;
}

// One reference of the host's own.
template <class Object>
class Held {
 public:
  Held() = default;
  explicit Held(Object* object) : object_(object) {
    if (object_) ++object_->references;
  }
  Held(const Held& other) : Held(other.object_) {}
  Held(Held&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  Held& operator=(Held other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }
  ~Held() { release(object_); }

  Object* get() const { return object_; }
  Object* operator->() const { return object_; }
  explicit operator bool() const { return object_ != nullptr; }

 private:
  template <class Made>
  friend Held<Made> hold(Made* made);

  Object* object_ = nullptr;
};

// Takes over the maker's reference.
template <class Object>
Held<Object> hold(Object* made) {
  Held<Object> held;
  held.object_ = made;
  return held;
}

}  // namespace host
