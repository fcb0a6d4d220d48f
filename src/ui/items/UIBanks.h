// Gold that is kept beside the character's own: the account's, and the guild's. The window shows how much there is, and
// asks how much goes in or out.
#pragma once

#include "core/localisation/LanguageManager.h"
#include "ui/framework/FillWidgets.h"
#include "ui/framework/UIBase.h"

namespace Kalvora {

class UIBaseBank : public Described<UIBaseBank, UIBase> {
 public:
  static void Describe(ClassBuilder<UIBaseBank>& window);
  UILocaleKeySetting formatKeyAmount = UIFormatKeys::UI_FORMAT_GOLD;
  Ref<TextWrapper> uiTextAmount;

  void OnClickDeposit();
  void OnClickWithdraw();
  virtual void OnDepositConfirm(int32_t amount) = 0;
  virtual void OnWithdrawConfirm(int32_t amount) = 0;
  virtual int32_t GetAmount() const = 0;

  void Update() override;
};

class UIPlayerBank : public Described<UIPlayerBank, UIBaseBank> {
 public:
  void OnDepositConfirm(int32_t amount) override;
  void OnWithdrawConfirm(int32_t amount) override;
  int32_t GetAmount() const override;
};

class UIGuildBank : public Described<UIGuildBank, UIBaseBank> {
 public:
  void OnDepositConfirm(int32_t amount) override;
  void OnWithdrawConfirm(int32_t amount) override;
  int32_t GetAmount() const override;
};

}  // namespace Kalvora
