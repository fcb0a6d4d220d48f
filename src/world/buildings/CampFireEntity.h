// A campfire: burns while there is fuel in its storage, and turns what is put in into something else, cycle by cycle:
// raw meat into roast meat, wood into nothing.
#pragma once

#include "world/buildings/StorageEntity.h"

namespace Kalvora {

class ItemDropEntity;

struct ConvertItem {
  ItemAmount item;  // what one cycle takes
  bool isFuel = false;
  float convertInterval = 0;  // seconds a cycle
  ItemAmount convertedItem;   // what comes out; without an item: nothing
  static void Describe(ClassBuilder<ConvertItem>& convert);
};

class CampFireEntity : public Described<CampFireEntity, StorageEntity> {
 public:
  using ConvertMap = OrderedMap<int32_t, struct ConvertItem>;  // by what goes in; of two, the later one
  static void Describe(ClassBuilder<CampFireEntity>& building);

  // ---- set by the designer
  std::vector<struct ConvertItem> convertItems;
  Event<> onInitialTurnOn, onInitialTurnOff;  // it has been so before this program saw it
  Event<> onTurnOn, onTurnOff;

  bool IsTurnOn() const { return isTurnOn.Get(); }
  float TurnOnElapsed() const { return turnOnElapsed.Get(); }  // seconds
  const ConvertMap& CacheFuelItems() const;
  const ConvertMap& CacheConvertItems() const;  // fuel too
  void PrepareRelatesData() override;

  // ---- on the server
  void TurnOn();  // if it can
  void TurnOff();
  bool CanTurnOn() const;                                      // enough of one fuel is in it, or it needs none
  engine::Task<> ConvertItem(struct ConvertItem convertData);  // one cycle; takes a few frames

  // Whether it burns and since when: "255:12.5", or "0:0".
  std::string ExtraData() const override;
  void SetExtraData(std::string data) override;

  virtual void OnIsTurnOnChange(bool isInitial, const bool& on);
  engine::SyncField<bool> isTurnOn{
      *this, &CampFireEntity::OnIsTurnOnChange, {.delivery = engine::Delivery::ReliableOrdered}};
  engine::SyncField<float> turnOnElapsed{*this, EACH_SECOND};

 protected:
  bool NeedsFrames() const override {
    return (IsServer() && (IsTurnOn() || !convertRemainsDuration_.Empty())) || StorageEntity::NeedsFrames();
  }
  void EntityUpdate() override;

 private:
  float burnt_ = 0;                                    // seconds since the last look at what is in it
  OrderedMap<int32_t, float> convertRemainsDuration_;  // seconds, by what goes in
  OrderedMap<int32_t, Ref<ItemDropEntity>> beside_;    // what had no room in it, by kind: the pile that grows
  mutable std::optional<ConvertMap> cacheFuelItems_, cacheConvertItems_;
};

}  // namespace Kalvora
