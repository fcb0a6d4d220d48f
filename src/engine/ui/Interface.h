// All windows of one App: lays them out and draws them into the InterfaceFrame at the end of each frame, and knows what
// lies under a point. Nothing is done while nothing changes, and a window that changes is drawn anew alone: a canvas
// on the screen is drawn in pieces, one for each object right on it with all that it holds.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/object/Event.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Graphic.h"

namespace engine {

class Canvas;
class ImmediatePass;
struct NamedSound;

class Interface {
 public:
  Interface();
  static Interface& Current();

  // Sizes and places are right when this returns; otherwise they are at the end of the frame.
  void ForceLayout();

  // What takes the pointer at a point of the screen, front first: the graphics' objects.
  void Hits(Vector2 screenPoint, std::vector<GameObject*>& found);
  std::vector<GameObject*> Hits(Vector2 screenPoint) {
    std::vector<GameObject*> found;
    Hits(screenPoint, found);
    return found;
  }
  GameObject* FrontHit(Vector2 screenPoint);
  // Whether a window, or another element with a background, covers any part of that area of the screen, whether or not
  // it takes the pointer.
  bool IsCovered(const Rect& onScreen);

  // Drawn over all windows, anew in every frame: for logs, fades and the like.
  Event<ImmediatePass&> onImmediate;

  // A control wants a sound to be played.
  Event<const NamedSound&> onSound;

  // How a point of the screen looks into the world, by the cameras there. Needed for canvases in the world.
  std::function<std::optional<Ray>(Vector2 screenPoint)> lookThrough;

  // What lies under a point is right again for all that has changed since the last frame.
  void RefreshHits() { targetsOld_ = targetsOld_ || changed_; }

  // ---- for widgets
  void Changed(const GameObject& object) { MarkPiece(object, true); }           // it looks different
  void ChildrenChanged(const GameObject& object) { MarkPiece(object, false); }  // they came, went or changed places
  void LayoutChanged() { changed_ = layoutChanged_ = true; }
  void Add(Canvas& canvas);
  void Remove(Canvas& canvas);

 private:
  // A graphic as it was placed: what the pointer meets.
  struct Target {
    Graphic* graphic;
    const Canvas* canvas;
    Placement placement;
    Rect area;
    const Clip* clip;
    float alpha;
    bool Contains(Vector2 onCanvas) const;
  };
  // What is drawn anew when anything in it changes: a whole canvas in the world; on the screen what stands on the
  // canvas object itself, the ground, and each of its children.
  struct Piece {
    DrawList drawn;
    std::vector<Target> targets;
    std::deque<Clip> clips;
    bool isGround = false, isOld = true, isShownAnew = true;
    bool isListed = false;  // among those that are shown in this frame
    // What a ground means for the pieces on it.
    float alphaBelow = 1;
    const Clip* clipBelow = nullptr;
    // In the list of all: which version of it, and where its vertices begin.
    uint32_t joined = 0;
    size_t place = 0;
  };
  struct Walk {
    Piece* piece;
    Painter* painter;  // none: only the targets are wanted
    const Canvas* canvas;
    const Clip* clip = nullptr;
    float alpha = 1;
  };
  void Layout();
  void Refresh(bool draw);
  void MarkPiece(const GameObject& object, bool itself);
  void ListPieces(bool draw);
  Piece& ShowPiece(GameObject& top, const Canvas& canvas, const Piece* ground, bool draw);
  void DrawImmediate();
  void Join(DrawList& list, const std::vector<Piece*>& pieces);
  bool ShowObject(GameObject& object, Walk& walk);
  void ShowTree(GameObject& object, Walk walk);
  static bool IsFarOutside(const GameObject& entry, const Walk& walk);
  void SortCanvases();
  std::optional<Vector2> PointOn(const Canvas& canvas, Vector2 screenPoint) const;
  void FindHits(Vector2 screenPoint, const std::function<bool(GameObject&)>& visit);  // until one answers false

  std::vector<Canvas*> canvases_;                        // root canvases that are shown, back to front
  std::unordered_map<const GameObject*, Piece> pieces_;  // by their uppermost objects, which may be gone by now
  std::vector<Piece*> screen_, world_;                   // back to front
  Piece immediate_;
  std::vector<float> scrolls_;  // how much was in each scroll view of the immediate pass
  std::optional<Atlas> atlas_;
  uint32_t drawnGeneration_ = 0;  // of the atlas
  bool changed_ = true, layoutChanged_ = true, targetsOld_ = true, isAnotherOrder_ = true;
  int32_t screenWidth_ = 0, screenHeight_ = 0;
  Clip screenClip_;     // for what no mask clips: a list may be a hundred times as long as the screen
  size_t inWorld_ = 0;  // vertices of canvases that stand there
};

}  // namespace engine
