// The kinds of messages. Each is known on the wire by the check sum of its signature, so every letter and blank of these texts
// is part of the protocol, the misspelt ones too. They are names, no more: many don't list the fields that really follow.
#pragma once

#include <cstdint>
#include <string_view>

#include "exec/file/digest.h"

// Runs the check sum over the characters in order; the terminating zero of a literal isn't part of
// a string_view and so doesn't count. Being constexpr, it can give the enumerators their values,
// which can then serve as case labels.
constexpr uint32_t MessageId(std::string_view signature)
{
    uint32_t crc = CRC32_START;
    // The cast turns each character into a value from 0 to 255, whether or not char is signed on
    // the platform.
    for (const char character : signature)
        crc = Crc32Step(crc, static_cast<uint8_t>(character));
    // The final inversion is part of the id. A peer that leaves it out gets a different number for
    // every text.
    return ~crc;
}

// A value depends on its text alone, so entries may be moved or renamed without effect on the
// wire. A new entry needs its own MessageId, else it silently becomes the previous value plus one.
// The compiler also accepts the same text twice, and a receiver couldn't tell those two apart. The
// fixed type holds all 32 bits of the sum.
enum T_MESSAGE_ID : uint32_t
{
    // --- Records that travel inside other messages
    NET_OBJECT_GAME_DESCRIPTION = MessageId("CMBGameDesc5()"),
    NET_OBJECT_SESSION_CLIENT   = MessageId("CUDPSessionClient()"),

    // --- Between a game and the master browser
    NET_REQUEST_MB_ALIVE               = MessageId("r_mb_alive(version)"),
    NET_ANSWER_MB_ALIVE                = MessageId("a_mb_alive(hostname,latest_version)"),
    // Has the name r_mb_alive in common with NET_REQUEST_MB_ALIVE; only the text in the brackets
    // makes it another id. The two answers differ in the same way.
    NET_REQUEST_MB_MESSAGE             = MessageId("r_mb_alive(uint current_message_id)"),
    NET_ANSWER_MB_MESSAGE              = MessageId("a_mb_alive(uint message_id,string message)"),
    // The request has a 2 in its name and the answer has none, so one text can't be derived from
    // the other by changing the first letter.
    NET_REQUEST_GAMELIST               = MessageId("r_gamelist2()"),
    NET_ANSWER_GAMELIST                = MessageId("a_gamelist(uint your_public_ip,ushort your_public_port,object gamedesc)"),
    NET_REQUEST_CREATEGAME             = MessageId("r_creategame2(object gamedesc)"),
    // Begins with a_gamelist like NET_ANSWER_GAMELIST, though it is paired with r_creategame2. The
    // parameters alone keep the two ids apart.
    NET_ANSWER_CREATEGAME              = MessageId("a_gamelist(uint sessionID,uint your_ip,ushort your_port)"),
    NET_REQUEST_JOINGAME               = MessageId("r_joingame(uint sessionID,cShadigest password)"),
    NET_ANSWER_JOINGAME                = MessageId("a_joingame(uint errcode)"),
    NET_REQUEST_UPDATEGAME             = MessageId("r_updategame2(uint sessionID,object gamedesc)"),
    // The blank before the closing bracket is summed as well.
    NET_ANSWER_UPDATEGAME              = MessageId("a_updategame2(int errcode )"),
    NET_REQUEST_GAMESTATE              = MessageId("r_gamestate(uint sessionID)"),
    NET_ANSWER_GAMESTATE               = MessageId("a_gamestate(uint loading state)"),
    NET_REQUEST_KEEP_ALIVE             = MessageId("r_keep_alive"),
    // The bracket that closes without having been opened counts too; the request above has none at
    // all.
    NET_ANSWER_KEEP_ALIVE              = MessageId("a_keep_alive)"),
    // Ends in two dots and without a closing bracket, and has to stay so.
    NET_REQUEST_RACE_RESULT            = MessageId("r_race_result(ProfileId_0,ProfileId_1.."),
    NET_REQUEST_NAME_FROM_PROFILE_CODE = MessageId("r_name_from_profile_code(uint profileCode)"),
    NET_ANSWER_NAME_FROM_PROFILE_CODE  = MessageId("a_name_from_profile_code(string name)"),
    NET_REQUEST_SESSIONINFO            = MessageId("r_sessioninfo(uint sessionID)"),
    NET_ANSWER_SESSIONINFO             = MessageId("a_sessioninfo(clients names,ping,and highscore)"),
    NET_REQUEST_HELLO_NAT              = MessageId("r_hello_nat()"),
    NET_MB_REQUEST_KICK_CLIENT         = MessageId("mbr_kick_client(cShadigest profileID)"),
    NET_MB_REQUEST_MESSAGE_TO_ALL      = MessageId("mbr_message(string message)"),
    // Shares the name mbr_message with the entry above, so the two are told apart by their
    // parameters, including the spelling cShadiget.
    NET_MB_REQUEST_MESSAGE             = MessageId("mbr_message(cShadiget profileID,string message)"),
    // The compiler joins the two literals with nothing in between. The break may move, but a blank
    // added at the seam would change the id.
    NET_NAT_RELAY_PACKET_C2MB          = MessageId("nat_relay_packet_c2mb(uint profileID,uint sessionID,uint from_private_ip,"
                                                   "ushort from_private_port,uint dest_ip,ushort dest_port)"),
    NET_NAT_RELAY_PACKET_MB2H          = MessageId("nat_relay_packet_mb2h(uint profileID,uint sessionID,uint from_public_ip,"
                                                   "ushort from_public_port,uint from_private_ip,ushort from_private_port)"),
    // Not to be mixed up with NET_EVENT_LEAVE_PLAYER and NET_ANSWER_CLIENT_LEAVE: the three texts
    // are alike, but a handler for one id doesn't get the others.
    NET_ANSWER_LEAVE                   = MessageId("a_leave(int client_index)"),

    // --- Between the members of a session
    NET_NAT_RELAY_FORWARD          = MessageId("nat_relay_forward(uint profileID,uint sessionID,uint your_public_ip,"
                                               "ushort your_public_port)"),
    NET_REQUEST_QUERY_LOGIN        = MessageId("r_query_login(CUDPSessionClient clientdesc)"),
    // Only one of the commas here is followed by a blank, so tidying the list would make another
    // message of it.
    NET_EVENT_ACCEPTED_LOGIN       = MessageId("e_accepted_login(int profileID,int index, uint host_eventID, object gamedesc)"),
    NET_EVENT_PLAYER_INFOS         = MessageId("e_player_infos2(uint profileID,int index,object client)"),
    // Called an event here, while its text starts with the a_ that most answers have. The text
    // decides.
    NET_EVENT_LEAVE_PLAYER         = MessageId("a_leave_player(int index)"),
    NET_EVENT_KEEPALIVE            = MessageId("e_keepalive()"),
    // This pair and the r_ping pair below have separate ids, so an answer to one kind doesn't pass
    // for the other.
    NET_REQUEST_P2P_PING           = MessageId("r_p2p_ping(uint timestamp_sent)"),
    NET_ANSWER_P2P_PING            = MessageId("a_p2p_ping(uint timestamp_sent)"),
    NET_EVENT_INGAME_OBJECT        = MessageId("e_ingame_object(int sender,object ingameobject)"),
    NET_REQUEST_PING               = MessageId("r_ping()"),
    NET_ANSWER_PING                = MessageId("a_ping()"),
    NET_REQUEST_LOADING_STATE      = MessageId("r_loading_state()"),
    NET_ANSWER_LOADING_STATE       = MessageId("a_loading_state()"),
    NET_REQUEST_KICK_CLIENT        = MessageId("r_kick_client()"),
    NET_REQUEST_CUSTOM_DATA        = MessageId("r_custom_data(type,string,string)"),
    NET_ANSWER_CUSTOM_DATA         = MessageId("a_custom_data(type,data)"),
    NET_REQUEST_CUSTOM_DATA_CHUNCK = MessageId("r_custom_data_chunck(ressource_id,chunck_id,offset,size)"),
    // Spelt "chucnk" in the name, where the request has "chunck"; the parameters have "chunck" in
    // both.
    NET_ANSWER_CUSTOM_DATA_CHUNCK  = MessageId("a_custom_data_chucnk(ressource_id,chunck_id,offset,size)"),
    NET_REQUEST_NEXT_EVENT         = MessageId("r_get_next_event(uint mylocal_event_ID)"),
    NET_ANSWER_NEXT_EVENT          = MessageId("a_get_next_event(uint host_this_event_ID,uint host_last_event_ID,object event)"),
    // This pair differs from the one above by the added "client_" in its texts, which is enough
    // for ids of its own.
    NET_REQUEST_NEXT_CLIENT_EVENT  = MessageId("r_get_next_client_event(uint mylocal_client_event_ID)"),
    NET_ANSWER_NEXT_CLIENT_EVENT   = MessageId("a_get_next_client_event(uint client_this_event_ID,uint client_last_event_ID,object event)"),
    NET_EVENT_TRIGGER              = MessageId("e_trigger(uint client_index)"),
    NET_ANSWER_CLIENT_LEAVE        = MessageId("a_client_leave(int client_index)"),
    // Has neither of the usual prefixes, and a blank before "object".
    NET_EVENT_FORWARD              = MessageId("forward(int index_from,int index_to, object obj)"),

    // --- Between a launch manager, its launch clients and their games
    NET_REQUEST_MB_MAC_ADDR      = MessageId("r_mb_mac_addr"),
    NET_ANSWER_MB_MAC_ADDR       = MessageId("a_mb_mac_addr"),
    NET_REQUEST_LM_LAUNCH        = MessageId("r_lm_launch(params)"),
    NET_REQUEST_UPDATE_SVN       = MessageId("r_update_svn"),
    NET_REQUEST_SHUTDOWN         = MessageId("r_shutdown"),
    NET_REQUEST_MB_TIME_LEFT     = MessageId("r_mb_time_left()"),
    NET_ANSWER_MB_TIME_LEFT      = MessageId("a_mb_time_left(uint time in seconds)"),
    NET_REQUEST_MB_GAME_LAUNCHED = MessageId("r_mb_game_launched()"),
    NET_ANSWER_MB_GAME_LAUNCHED  = MessageId("a_mb_game_launched()"),
    NET_REQUEST_CONFIG           = MessageId("r_config()"),
    NET_REQUEST_CLIENT_LOGIN     = MessageId("r_client_login(cabinet_id)"),
    NET_REQUEST_LM_RESTART       = MessageId("r_lm_restart"),
    NET_REQUEST_LM_ABANDON       = MessageId("r_lm_abandon"),
    NET_REQUEST_LM_PAUSE         = MessageId("r_lm_pause"),
    NET_REQUEST_LM_QUIT          = MessageId("r_lm_quit"),
    // Unlike its neighbours without brackets, this one names its parameters in the text.
    NET_REQUEST_LM_OPTION        = MessageId("r_lm_option(option_id,option_value)"),
    NET_REQUEST_LM_FORCE_AI      = MessageId("r_lm_force_ai"),
    NET_REQUEST_LM_GIVE_TIME     = MessageId("r_lm_give_time"),

    // --- Between a game and the program that flies a drone for it
    NET_REQUEST_REMOTE_CONTROL = MessageId("r_remote_control()"),
    NET_ANSWER_REMOTE_CONTROL  = MessageId("a_remote_control()"),
    NET_REQUEST_REMOTE_CONNECT = MessageId("r_remote_connect()"),
    NET_ANSWER_REMOTE_CONNECT  = MessageId("a_remote_connect()"),
    // An answer without a matching request in this list.
    NET_ANSWER_REMOTE_SHUTDOWN = MessageId("a_remote_shutdown()"),
    NET_REQUEST_REMOTE_CMD     = MessageId("r_remote_cmd(cmd,data)"),
    // The order pitch, yaw, roll, gaz isn't that of DronePilot, which takes roll, pitch, lift,
    // yaw. Go by the code that reads and writes the message.
    NET_REQUEST_REMOTE_DEVICE  = MessageId("r_remote_device(pitch,yaw,roll,gaz)"),
    NET_REQUEST_REMOTE_NAVDATA = MessageId("r_remote_navdata()"),
    NET_REQUEST_REMOTE_VIDEO   = MessageId("r_remote_video()"),

    // --- The race: objects inside events, forwards and in-game messages
    NET_ANSWER_UB_MODE        = MessageId("a_ub_mode(int index)"),
    // Both the spelling "postion" and the V1 are part of the sum.
    NET_EVENT_CAR_POSITION    = MessageId("e_carpostionV1(matrix4x4)"),
    NET_EVENT_START_RACE      = MessageId("e_start_race(int index)"),
    NET_EVENT_START_POS       = MessageId("e_start_pos(int index)"),
    NET_EVENT_RACE_OVER       = MessageId("e_race_over(int index)"),
    NET_EVENT_ABANDON         = MessageId("e_abandon()"),
    NET_EVENT_SPECTATE        = MessageId("e_spectate(int on_off)"),
    // The second parameter has a type but no name, and the blank left after it counts.
    NET_EVENT_DAMAGE          = MessageId("e_damage(int index,int )"),
    NET_EVENT_CHAT_TO_ALL     = MessageId("e_chat_to_all(string mess)"),
    NET_EVENT_FINISH_RACE     = MessageId("e_finish_race(int index,int racetime)"),
    NET_EVENT_PLAYER_READY    = MessageId("e_player_ready"),
    NET_EVENT_QUALIF_TIME     = MessageId("e_qualif_time(int index,int time)"),
    NET_EVENT_PROPOSE_VOTE    = MessageId("e_propose_vote(int index,int type,int data)"),
    NET_EVENT_ANSWER_VOTE     = MessageId("e_answer_vote(int index,int type,int data)"),
    NET_EVENT_NEXT_ROUND      = MessageId("e_next_round(int round)"),
    // No brackets here or in the next two texts, while e_init_votes() after them has a pair.
    NET_EVENT_NEW_TRACK       = MessageId("e_new_track"),
    NET_EVENT_RACE_END        = MessageId("e_race_end"),
    NET_EVENT_RACE_STATE      = MessageId("e_race_state"),
    NET_EVENT_INIT_VOTES      = MessageId("e_init_votes()"),
    NET_EVENT_VOTE_INFOS      = MessageId("e_vote_infos(cVote vote)"),
    NET_EVENT_CHECKPOINT      = MessageId("e_checkpoint"),
    NET_EVENT_LAP             = MessageId("e_lap"),
    // The "2*n_entries" is plain text like the rest and calculates nothing; no size of the table
    // follows from this line.
    NET_ANSWER_PLAYER_ENTRIES = MessageId("a_player_entries(int table_type,int n_entries,int 2*n_entries)"),
};
