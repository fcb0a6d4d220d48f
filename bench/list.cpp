// A list of 1,000 entries in a window: opened, filled again, scrolled through and left alone. Against writing the same
// records and texts into a plain vector.
#include <string>
#include <vector>

#include "bench/Bench.h"
#include "engine/input/Input.h"
#include "engine/object/App.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollView.h"
#include "ui/framework/UIList.h"
#include "ui/framework/UISelectionManager.h"
#include "ui/framework/Wrappers.h"

using namespace Kalvora;

namespace {

constexpr int COUNT = 1000;

struct Ware {
  std::string name;
  int price;
  engine::Sprite* icon;
};

class WareEntry : public Described<WareEntry, UISelectionEntry<const Ware*>> {
 public:
  static void Describe(ClassBuilder<WareEntry>& entry) {
    entry.Fields<&WareEntry::icon, &WareEntry::name, &WareEntry::price>();
  }
  Ref<engine::Image> icon;
  Ref<engine::Text> name, price;

 protected:
  void UpdateData() override {
    if (!Data()) return;
    icon->SetSprite(Data()->icon);
    name->SetText(Data()->name);
    price->SetText(std::to_string(Data()->price));
  }
};
class WareSelection : public Described<WareSelection, UISelectionManagerOf<WareEntry>> {};

// A window with a list, as shops and bags have.
struct Shop {
  explicit Shop(engine::App& app) {
    GameObject& canvas = engine::CreateObject("Canvas");
    canvas.AddComponent<engine::Canvas>();
    window = &engine::Instantiate(*app.assets.Load<GameObject>("ui/ScrollList"), {.parent = &canvas, .active = false});
    window->GetComponent<engine::Rectangle>()->SetSize({400, 600});
    view = window->GetComponent<engine::ScrollView>();

    GameObject& sample =
        engine::Instantiate(*app.assets.Load<GameObject>("ui/Entry"), {.parent = window, .active = false});
    auto& entry = sample.AddComponent<WareEntry>();
    entry.objectSelected = sample.FindChild("Selected");
    entry.icon = sample.FindChild("Icon")->GetComponent<engine::Image>();
    entry.name = sample.FindChild("Label")->GetComponent<engine::Text>();
    entry.price = sample.FindChild("Detail")->GetComponent<engine::Text>();

    manager = &window->AddComponent<WareSelection>();
    list = &window->AddComponent<UIList>();
    list->uiPrefab = &sample;
    list->uiContainer = view->content->gameObject;
  }
  void Fill(const std::vector<Ware>& wares) {
    manager->Clear();
    list->Generate<WareEntry>(wares, [&](int, const Ware& ware, WareEntry& entry) {
      entry.SetData(&ware);
      manager->Add(&entry);
    });
  }
  GameObject* window;
  engine::ScrollView* view;
  UIList* list;
  WareSelection* manager;
};

std::vector<Ware> MakeWares(engine::App& app, int offset) {
  std::vector<Ware> wares;
  for (int i = 0; i < COUNT; ++i) {
    const char* icon = i % 3 == 0 ? "art/icons/sword" : i % 3 == 1 ? "art/icons/shield" : "art/icons/bread";
    wares.push_back(
        {"Ware number " + std::to_string(i + offset), i * 7 + offset, app.assets.Load<engine::Sprite>(icon)});
  }
  return wares;
}

const Benchmark list("list", [] {
  engine::App app;
  const std::vector<Ware> wares = MakeWares(app, 0), others = MakeWares(app, 1);
  const auto plain = [&] {
    std::vector<std::pair<std::string, std::string>> texts;
    for (const Ware& ware : wares) texts.emplace_back(ware.name, std::to_string(ware.price));
    Keep(texts.back());
  };

  // From nothing until it is first drawn.
  Report("list opened first",
         Measure(
             [&] {
               Shop shop(app);
               shop.window->SetActive(true);
               shop.Fill(wares);
               app.Step(0.016);
               engine::DestroyNow(shop.window->Root());
               app.Step(0);
             },
             plain, 3),
         "µs");

  Shop shop(app);
  shop.Fill(wares);
  Report("list opened again",
         Measure(
             [&] {
               shop.window->SetActive(true);
               shop.Fill(wares);
               app.Step(0);
               shop.window->SetActive(false);
             },
             plain),
         "µs");
  shop.window->SetActive(true);
  app.Step(0.016);
  Report("list filled again",
         Measure(
             [&] {
               shop.Fill(wares);
               app.Step(0);
             },
             plain),
         "µs");
  bool odd = false;
  Report("list filled with others",
         Measure(
             [&] {
               shop.Fill((odd = !odd) ? others : wares);
               app.Step(0);
             },
             plain),
         "µs");
  float position = 1;
  Report("list scrolled",
         Measure(
             [&] {
               position = position <= 0 ? 1 : position - 0.002f;
               shop.view->SetVerticalPosition(position);
               app.Step(0);
             },
             plain),
         "µs a frame");
  Report("list unchanged", Measure([&] { app.Step(0.016); }, plain), "µs a frame");
});

}  // namespace
