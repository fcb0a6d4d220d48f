// Finds what a player can't read or press on the screen as it is now: texts and buttons that reach beyond the screen;
// texts that reach beyond their panel, overlap or are covered; buttons beneath something else.
//
//   EXPECT_THAT(Misfits(app, {&window}), IsEmpty());
//
// The windows in `opened` may cover the permanent parts of the screen, but not each other or themselves. With none
// opened, the permanent parts are checked.
#pragma once

#include <string>
#include <vector>

#include "engine/object/App.h"

std::vector<std::string> Misfits(engine::App& app, const std::vector<const engine::GameObject*>& opened = {});
