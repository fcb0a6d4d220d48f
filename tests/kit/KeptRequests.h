// Catches a window's requests to the server, until the test answers them: late, twice, or never.
//
//   GameWindow window(...);
//   KeptRequests sales(GameNetworkingConsts::SELL_ITEM);
//   window.Click("Sell");
//   EXPECT_EQ(sales.asked.at(0).index, 3);
//   sales.Answer(AckCode::Error, {UITextKeys::UI_ERROR_NOT_ENOUGH_GOLD});        the first that has no answer yet
#pragma once

#include "tests/kit/TestGame.h"

template <class Asked, class Answered>
class KeptRequests {
 public:
  explicit KeptRequests(const engine::Request<Asked, Answered>& request) {
    Host().server.OnRequest(request, &Host(),
                            {[this](const engine::RequestHandlerData&, const Asked& question,
                                    const engine::RequestResult<Answered>& result) {
                              asked.push_back(question);
                              results.push_back(result);
                            }});
  }
  KeptRequests(const KeptRequests&) = delete;

  void Answer(engine::AckCode code = engine::AckCode::Success, const Answered& answer = {}) {
    results.at(answered_++)(code, answer);
  }

  std::vector<Asked> asked;
  std::vector<engine::RequestResult<Answered>> results;  // the test may call each at any time, also twice

 private:
  size_t answered_ = 0;
};
