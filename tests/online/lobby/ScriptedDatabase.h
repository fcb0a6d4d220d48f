// Stands in for the database service in tests of the lobby. Accounts and characters are in memory, passwords in plain
// text.
#pragma once

#include <algorithm>
#include <optional>

#include "engine/base/NameRules.h"
#include "online/cluster/ClusterAuthentication.h"
#include "online/database/DatabaseNetworkManager.h"
#include "online/lobby/LobbyRecords.h"

class ScriptedDatabase {
 public:
  struct Account {
    std::string id, name, password, email, token;
    int64_t unbanTime = 0;
    bool isEmailVerified = false;
  };
  std::vector<Account> accounts;
  std::vector<Kalvora::MMO::PlayerCharacterPtr> characters;
  std::vector<std::string> played;  // characters that a map server holds
  bool isAway = false;
  int changes = 0;

  ScriptedDatabase() {
    using namespace Kalvora::MMO;
    using Types = DatabaseRequestTypes;
    using Nothing = engine::EmptyMessage;
    const auto at = [this](const std::string& userId) { return Find(accounts, &Account::id, userId); };

    Serve(Types::RequestValidateUserLogin, [this](const auto& asked) {
      const Account* found = Find(accounts, &Account::name, asked.Username);
      return std::optional(ValidateUserLoginResp{found && found->password == asked.Password ? found->id : ""});
    });
    Serve(Types::RequestValidateAccessToken, [at](const auto& asked) {
      const Account* found = at(asked.UserId);
      return std::optional(ValidateAccessTokenResp{found && found->token == asked.AccessToken});
    });
    Serve(Types::RequestUpdateAccessToken, [this, at](const auto& asked) {
      ++changes;
      at(asked.UserId)->token = asked.AccessToken;
      return std::optional(Nothing());
    });
    Serve(Types::RequestGetUserUnbanTime,
          [at](const auto& asked) { return std::optional(GetUserUnbanTimeResp{at(asked.UserId)->unbanTime}); });
    Serve(Types::RequestValidateEmailVerification, [at](const auto& asked) {
      return std::optional(ValidateEmailVerificationResp{at(asked.UserId)->isEmailVerified});
    });
    Serve(Types::RequestFindUsername, [this](const auto& asked) {
      return std::optional(FindUsernameResp{std::ranges::count(accounts, asked.Username, &Account::name)});
    });
    Serve(Types::RequestFindEmail, [this](const auto& asked) {
      return std::optional(FindEmailResp{std::ranges::count(accounts, asked.Email, &Account::email)});
    });
    Serve(Types::RequestCreateUserLogin, [this](const auto& asked) {
      ++changes;
      accounts.push_back({.id = "id of " + asked.Username,
                          .name = asked.Username,
                          .password = asked.Password,
                          .email = asked.Email,
                          .token = {}});
      return std::optional(Nothing());
    });

    const auto own = [this](const auto& asked) {
      return std::ranges::find_if(characters, [&](const PlayerCharacterPtr& each) {
        return each->Id() == asked.CharacterId && each->UserId() == asked.UserId;
      });
    };
    Serve(Types::RequestReadCharacter, [this, own](const auto& asked) -> std::optional<CharacterResp> {
      const auto found = own(asked);
      return found == characters.end() ? std::nullopt : std::optional(CharacterResp{*found});
    });
    Serve(Types::RequestReadCharacters, [this](const auto& asked) {
      CharactersResp answer;
      for (const auto& each : characters)
        if (each->UserId() == asked.UserId) answer.List.push_back(each);
      return std::optional(answer);
    });
    Serve(Types::RequestFindCharacterName, [this](const auto& asked) {
      const auto isNamesake = [&](const auto& each) {
        return engine::AreConfusable(each->CharacterName(), asked.CharacterName);
      };
      return std::optional(FindCharacterNameResp{std::ranges::count_if(characters, isNamesake)});
    });
    Serve(Types::RequestCreateCharacter, [this](const auto& asked) {
      ++changes;
      characters.push_back(asked.CharacterData);
      return std::optional(CharacterResp{asked.CharacterData});
    });
    Serve(Types::RequestDeleteCharacter, [this, own](const auto& asked) -> std::optional<Nothing> {
      const auto found = own(asked);
      if (found == characters.end() || std::ranges::count(played, asked.CharacterId)) return std::nullopt;
      ++changes;
      characters.erase(found);
      return Nothing();
    });
  }

  engine::NetworkLink link;
  Kalvora::MMO::ClusterAuthentication door{link, Kalvora::MMO::ClusterAuthentication::DATABASE};

 private:
  static Account* Find(std::vector<Account>& accounts, std::string Account::* key, const std::string& value) {
    const auto found = std::ranges::find(accounts, value, key);
    return found == accounts.end() ? nullptr : &*found;
  }
  // `rule` returns the answer, or nothing to refuse.
  template <class Asked, class Record, class Rule>
  void Serve(const engine::Request<Asked, Record>& request, Rule rule) {
    link.OnRequest(request, &link,
                   {[this, rule](const engine::RequestHandlerData&, const Asked& asked,
                                 const engine::RequestResult<Record>& result) {
                     if (isAway) return result(engine::AckCode::Timeout);
                     const std::optional<Record> answer = rule(asked);
                     result(answer ? engine::AckCode::Success : engine::AckCode::Error, answer.value_or(Record()));
                   }});
  }
};
