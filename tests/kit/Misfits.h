// Finds what a player can't read or press on the screen as it is now: texts and buttons that leave the screen, texts
// that leave the panel they stand on, lie over each other or are covered, and buttons under something else.
//
//   EXPECT_THAT(Misfits(app, {&window}), IsEmpty());
//
// What is opened may cover what is always there, but neither itself nor what was opened with it. What is always there
// is looked at while nothing is opened.
#pragma once

#include <string>
#include <vector>

#include "engine/object/App.h"

std::vector<std::string> Misfits(engine::App& app, const std::vector<const engine::GameObject*>& opened = {});
