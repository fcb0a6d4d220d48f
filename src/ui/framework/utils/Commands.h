// For buttons: leave the game, open a link, go to another scene.
#pragma once

#include "core/Names.h"
#include "engine/object/Component.h"

namespace Kalvora {

class ApplicationQuit : public Described<ApplicationQuit, Component> {
 public:
  static void Describe(ClassBuilder<ApplicationQuit>& command);
  void Quit();
};

// Shows a page in the player's browser. Nothing but http and https is ever opened.
class OpenURL : public Described<OpenURL, Component> {
 public:
  static void Describe(ClassBuilder<OpenURL>& command);
  std::string url;
  void Open() { Open(url); }
  void Open(const std::string& link);
};

// Invites to where the players meet.
class Discrod : public Described<Discrod, Component> {
 public:
  static void Describe(ClassBuilder<Discrod>& command);
  std::string Discord;  // the invitation's address
  void Open();
};

class LoadLevel : public Described<LoadLevel, Component> {
 public:
  static void Describe(ClassBuilder<LoadLevel>& command);
  std::string sceneName = "00Init";
  void NewScene();
};
class LoadLevel_1 : public Described<LoadLevel_1, LoadLevel> {
 public:
  LoadLevel_1() { sceneName = "03 Zezavezo Daduva"; }
};

}  // namespace Kalvora
