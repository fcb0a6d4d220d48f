// Marks operations whose bodies are still to be written: "return Unbuilt();" answers zero, none, false or an empty
// value. This header goes with the last of them.
#pragma once

#pragma clang diagnostic ignored "-Wunused-parameter"

namespace Kalvora {

struct Unbuilt {
  template <class T>
  operator T() const {  // NOLINT: stands for a result of any type
    return T{};
  }
};

// The same where a reference is asked for.
template <class T>
T& Neutral() {
  static T neutral{};
  return neutral;
}

}  // namespace Kalvora
