// Brings what mouse, fingers and keys do to the widgets under them and to the selected one. Works on the plain events
// of engine/input, between the fixed steps and the updates of a frame.
#pragma once

#include <vector>

#include "engine/ui/PointerEvent.h"

namespace engine {

class Control;
class BaseInputField;

class Pointers {
 public:
  Pointers();
  static Pointers& Current();

  // ---- the selected object: a press selects the control it meets, or none
  GameObject* Selected() const { return selected_; }
  void Select(GameObject* object);
  BaseInputField* FocusedField() const;            // the text field that is being written in, if any
  bool SelectedByKeys() const { return byKeys_; }  // then the player has to see which one it is
  // Whether arrows, tab, return and escape walk through the controls. Typing always works, and so do keys in a dialog
  // (Modal).
  bool navigation = true;
  bool Navigates() const;

  // The second of two quick clicks in one place is for the widget that the first was for; for any other it is ignored,
  // since the player can't have read yet what the first has opened or uncovered. Of such a press only widgets hear that
  // are held and never clicked. Code that takes presses on the world asks here itself, without a widget.
  bool IsStraySecondClick(Vector2 position, const GameObject* widget = nullptr) const;
  // From now on the object and all in it mean something else, as a button does when the next answer stands on it.
  void Renew(const GameObject& object);

  // The dragged object has ended that by itself: no object hears of a drop, and this one hears of no end.
  void LetGo(const GameObject& dragged);

  float DragThreshold(int32_t pointer) const;  // in pixels: a press that moves further drags
  // By mouse, a shorter press is a click though it ends elsewhere: quick hands are on their way while they press.
  static constexpr double SHORT_PRESS = 0.2;  // seconds

  // In pixels of a screen 720 high.
  float dragThreshold = 8;  // how far a pressed pointer moves before it drags; fingers tremble more than mice
  float fingerReach = 12;   // how far beside a control a finger may come down and still mean it

 private:
  struct Press {
    PointerEvent event;
    Ref<GameObject> clickTarget, dragTarget;
    double time = 0;
    bool dragging = false, mayClick = true;
  };
  struct Hover {  // a mouse, or a finger on the glass
    int32_t pointer;
    Vector2 position;
    std::vector<Ref<GameObject>> under;  // the object under it and all above that, innermost first
    Vector2 aside = {};                  // from where the finger is to what it means
  };
  void Step();
  void MoveMouse(Vector2 position);
  void Touch(const FingerTouched& touch);
  Hover& HoverOf(int32_t pointer);
  void MoveTo(Hover& hover, Vector2 position);
  void PointAt(Hover& hover, GameObject* object);
  void Down(Hover& hover, int32_t pointer, int32_t button);
  bool IsShort(const Press& press) const;
  Vector2 MeantBy(Vector2 finger) const;
  void DragTo(Press& press, Vector2 position);
  void Up(int32_t pointer, bool canceled);
  void TurnWheel(Vector2 steps);
  void LetAllGo();
  void TakeKey(const KeyPressed& key);
  void MoveSelection(const KeyPressed& pressed);
  GameObject* WidgetAt(Vector2 position) const;
  GameObject* ObjectAt(Vector2 position) const;  // where there is no widget, what stands in the world

  std::vector<Hover> hovers_;
  std::vector<Press> presses_;
  Ref<GameObject> selected_;
  bool byKeys_ = false;
  struct Click {
    Ref<GameObject> widget;
    Vector2 position;
    double time = -1;
    int32_t clicks = 0;
  } lastClick_;
};

}  // namespace engine
