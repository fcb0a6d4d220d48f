// How a rule says no: it keeps the reason for the caller, and answers false.
//
//   const Refusal refuse(gameMessage);
//   if (level < 1) return refuse(UITextKeys::UI_ERROR_CANNOT_REFINE);
#pragma once

#include "core/localisation/UITextKeys.h"

namespace Kalvora {

class Refusal {
 public:
  explicit Refusal(UITextKeys& reason) : reason_(reason) {}
  bool operator()(UITextKeys reason) const {
    reason_ = reason;
    return false;
  }

 private:
  UITextKeys& reason_;
};

}  // namespace Kalvora
