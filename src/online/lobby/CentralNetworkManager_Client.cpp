// Requests to the central server, from clients and from app servers without a cluster link of their own.
#include "engine/object/Hooks.h"
#include "online/lobby/CentralNetworkManager.h"

namespace Kalvora::MMO {

using engine::SERVER_CONNECTION;
using Types = MMORequestTypes;

// ---------------------------------------------------------------- the server's key
// Trust on first use: a small host has no certificate, so clients trust the first key that they see there, and remember
// it.

static constexpr std::string_view CERTIFIED = "certified";  // in place of a key: a certified server may change it

std::string CentralNetworkManager::PlaceOfKey() const {
  return engine::Str("SERVER_KEY_", networkAddress, ":", networkPort);
}
bool CentralNetworkManager::IsKnown(const std::string& key, bool isCertified) {
  engine::Preferences& memory = engine::App::Current().preferences;
  const std::string known = memory.GetText(PlaceOfKey());
  if (!isCertified && !known.empty() && known != key) {
    newKey_ = key;
    return false;
  }
  memory.SetText(PlaceOfKey(), isCertified ? std::string(CERTIFIED) : key);
  return true;
}
void CentralNetworkManager::TrustNewKey() {
  if (HasNewKey()) engine::App::Current().preferences.SetText(PlaceOfKey(), newKey_);
}

// ---------------------------------------------------------------- requests

bool CentralNetworkManager::RequestUserLogin(const std::string& username, const std::string& password,
                                             ResponseCallback<ResponseUserLoginMessage> callback) {
  return client.SendRequest(SERVER_CONNECTION, Types::RequestUserLogin, {username, password}, std::move(callback));
}
bool CentralNetworkManager::RequestUserRegister(const std::string& username, const std::string& password,
                                                const std::string& email,
                                                ResponseCallback<ResponseUserRegisterMessage> callback) {
  return client.SendRequest(SERVER_CONNECTION, Types::RequestUserRegister, {username, password, email},
                            std::move(callback));
}
bool CentralNetworkManager::RequestRegisterRules(ResponseCallback<ResponseRegisterRulesMessage> callback) {
  return client.SendRequest(SERVER_CONNECTION, Types::RequestRegisterRules, {}, std::move(callback));
}
bool CentralNetworkManager::RequestPacketVersion(ResponseCallback<ResponsePacketVersionMessage> callback) {
  return client.SendRequest(SERVER_CONNECTION, Types::RequestPacketVersion, {}, std::move(callback));
}
bool CentralNetworkManager::RequestUserLogout(ResponseCallback<EmptyMessage> callback) {
  return client.SendRequest(SERVER_CONNECTION, Types::RequestUserLogout, {}, std::move(callback));
}
bool CentralNetworkManager::RequestValidateAccessToken(const std::string& userId, const std::string& accessToken,
                                                       ResponseCallback<ResponseValidateAccessTokenMessage> callback) {
  return client.SendRequest(SERVER_CONNECTION, Types::RequestValidateAccessToken, {userId, accessToken},
                            std::move(callback));
}
bool CentralNetworkManager::RequestCharacters(ResponseCallback<ResponseCharactersMessage> callback) {
  return client.SendRequest(SERVER_CONNECTION, Types::RequestCharacters, {}, std::move(callback));
}
bool CentralNetworkManager::RequestCreateCharacter(const PlayerCharacterData& character,
                                                   ResponseCallback<ResponseCreateCharacterMessage> callback) {
  engine::RequestOptions options;
  options.extra = [&](ByteWriter& writer) { SerializeCreateCharacterExtra(character, writer); };
  return client.SendRequest(
      SERVER_CONNECTION, Types::RequestCreateCharacter,
      {character.CharacterName(), character.EntityId(), character.DataId(), character.FactionId()}, std::move(callback),
      options);
}
bool CentralNetworkManager::RequestDeleteCharacter(const std::string& characterId,
                                                   ResponseCallback<ResponseDeleteCharacterMessage> callback) {
  return client.SendRequest(SERVER_CONNECTION, Types::RequestDeleteCharacter, {characterId}, std::move(callback));
}
bool CentralNetworkManager::RequestSelectCharacter(const std::string& characterId,
                                                   ResponseCallback<ResponseSelectCharacterMessage> callback) {
  return client.SendRequest(SERVER_CONNECTION, Types::RequestSelectCharacter, {characterId}, std::move(callback));
}

void CentralNetworkManager::SerializeCreateCharacterExtra(const PlayerCharacterData& character, ByteWriter& writer) {
  engine::RunHooks(*this, "SerializeCreateCharacterExtra", character, writer);
}
void CentralNetworkManager::DeserializeCreateCharacterExtra(PlayerCharacterData& character, ByteReader& reader) {
  engine::RunHooks(*this, "DeserializeCreateCharacterExtra", character, reader);
}

bool CentralNetworkManager::RequestAppServerRegister(const CentralServerPeerInfo& peerInfo) {
  return client.SendRequest(SERVER_CONNECTION, Types::RequestAppServerRegister, {.peerInfo = peerInfo}, nullptr);
}
bool CentralNetworkManager::RequestAppServerAddress(CentralServerPeerType peerType, const std::string& extra) {
  return client.SendRequest(SERVER_CONNECTION, Types::RequestAppServerAddress, {peerType, extra}, nullptr);
}

}  // namespace Kalvora::MMO
