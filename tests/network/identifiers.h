// The first four bytes of messages, as zlib's check sum gives them for their signatures.
#pragma once

#include <string>

inline const std::string ANSWER_CLIENT_LEAVE            = "96d7bcd9";
inline const std::string ANSWER_CREATEGAME              = "7d61ff84";
inline const std::string ANSWER_CUSTOM_DATA             = "e2b16399";
inline const std::string ANSWER_CUSTOM_DATA_CHUNCK      = "a5582fc4";
inline const std::string ANSWER_GAMELIST                = "be0809fe";
inline const std::string ANSWER_GAMESTATE               = "12015aae";
inline const std::string ANSWER_JOINGAME                = "01053e77";
inline const std::string ANSWER_LOADING_STATE           = "f903d052";
inline const std::string ANSWER_MB_ALIVE                = "f1bf8ef6";
inline const std::string ANSWER_MB_TIME_LEFT            = "6691c7e4";
inline const std::string ANSWER_NAME_FROM_PROFILE_CODE  = "ad7a661e";
inline const std::string ANSWER_NEXT_CLIENT_EVENT       = "6aa5a0b9";
inline const std::string ANSWER_NEXT_EVENT              = "a35e58fe";
inline const std::string ANSWER_P2P_PING                = "0580740e";
inline const std::string ANSWER_REMOTE_CONTROL          = "fe99760f";
inline const std::string ANSWER_SESSIONINFO             = "b3e179e4";
inline const std::string EVENT_ACCEPTED_LOGIN           = "a39cdefa";
inline const std::string EVENT_INGAME_OBJECT            = "2e7e1a08";
inline const std::string EVENT_KEEPALIVE                = "803caa75";
inline const std::string EVENT_LAP                      = "4a09b069";
inline const std::string EVENT_PLAYER_INFOS             = "f711b848";
inline const std::string EVENT_TRIGGER                  = "5591d5fb";
inline const std::string MB_REQUEST_KICK_CLIENT         = "c7460c39";
inline const std::string NAT_RELAY_FORWARD              = "b66052be";
inline const std::string NAT_RELAY_PACKET_C2MB          = "d27b9fff";
inline const std::string NAT_RELAY_PACKET_MB2H          = "fdfa8062";
inline const std::string OBJECT_SESSION_CLIENT          = "53d6f2fc";
inline const std::string REQUEST_CREATEGAME             = "603943a8";
inline const std::string REQUEST_CUSTOM_DATA            = "a285225d";
inline const std::string REQUEST_CUSTOM_DATA_CHUNCK     = "15d9ee37";
inline const std::string REQUEST_GAMELIST               = "06bc1ce8";
inline const std::string REQUEST_JOINGAME               = "59bf2135";
inline const std::string REQUEST_KEEP_ALIVE             = "12a2b338";
inline const std::string REQUEST_KICK_CLIENT            = "d0f438e2";
inline const std::string REQUEST_LM_ABANDON             = "87fcf4a2";
inline const std::string REQUEST_LM_FORCE_AI            = "69969d98";
inline const std::string REQUEST_LM_GIVE_TIME           = "5ef8f3de";
inline const std::string REQUEST_LM_OPTION              = "6abcde4d";
inline const std::string REQUEST_LM_PAUSE               = "77f4983d";
inline const std::string REQUEST_LM_QUIT                = "11748b94";
inline const std::string REQUEST_LM_RESTART             = "f86e86c8";
inline const std::string REQUEST_LOADING_STATE          = "00c11b16";
inline const std::string REQUEST_MB_TIME_LEFT           = "aa99068a";
inline const std::string REQUEST_NAME_FROM_PROFILE_CODE = "3beca5f5";
inline const std::string REQUEST_NEXT_CLIENT_EVENT      = "feed3e2c";
inline const std::string REQUEST_NEXT_EVENT             = "15b7efc2";
inline const std::string REQUEST_P2P_PING               = "663422f3";
inline const std::string REQUEST_QUERY_LOGIN            = "d9b7c676";
inline const std::string REQUEST_RACE_RESULT            = "0ebded32";
inline const std::string REQUEST_REMOTE_CONNECT         = "9b3f3de3";
inline const std::string REQUEST_REMOTE_NAVDATA         = "4c93f1d0";
inline const std::string REQUEST_SESSIONINFO            = "4180df2a";
inline const std::string REQUEST_UPDATEGAME             = "fe013132";
