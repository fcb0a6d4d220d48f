// What a button of a window asks the server, one thing at a time. When a thing goes, those behind it move up; a second
// click that came before the lists did would hit the next one. So the button rests until the answer is there and the
// player's lists have changed, or the server has refused, or a second has passed since the answer.
//
//   if (!request_.IsOut()) request_.Send(*this, handlers.RequestRefineItem, {...}, [this](bool isDone, UITextKeys message) { ... });
//   request_.ListsChanged();            whenever they do
//   button->SetInteractable(!request_.IsOut());
#pragma once

#include "core/Names.h"
#include "engine/object/App.h"
#include "net/client/ClientHandlers.h"

namespace Kalvora {

class OneRequest {
 public:
  bool IsOut() const {
    constexpr double MAX_REST = 1;  // seconds: some answers change nothing
    return isOut_ && (!answeredAt_ || (!hasChanged_ && Now() < *answeredAt_ + MAX_REST));
  }
  void ListsChanged() { hasChanged_ = true; }

  // The player is told of refusals by itself. The owner of this object may go before the answer comes.
  template <class Sender, class Asked>
  void Send(const engine::Object& owner, const Sender& request, const Asked& asked,
            std::function<void(bool isDone, UITextKeys message)> onAnswer) {
    isOut_ = true;
    hasChanged_ = false;
    answeredAt_.reset();
    request(asked, [this, owner = Ref<const engine::Object>(&owner), onAnswer = std::move(onAnswer)](
                       const engine::ResponseHandlerData&, engine::AckCode code, const auto& answer) {
      ClientRequests::ShowAnswer(code, {}, false);  // a server that is silent
      if (!owner) return;
      isOut_ = code == engine::AckCode::Success;
      answeredAt_ = Now();
      onAnswer(isOut_, answer.message);
    });
  }

  // What came of it, in the colour of good or bad news. doneKey: for when the server only says that it is done.
  static std::string ResultText(bool isDone, UITextKeys message, std::string_view doneKey);

 private:
  static double Now() { return engine::App::Current().time.unscaledTime; }

  bool isOut_ = false, hasChanged_ = false;
  std::optional<double> answeredAt_;
};

}  // namespace Kalvora
