// The functions of the kinds: each changes the source's object by its value of now.
#pragma once

struct T_FOLLOW_VALUE;

void FollowPosition(T_FOLLOW_VALUE* source, float value);
void FollowRotation(T_FOLLOW_VALUE* source, float value);
void FollowScale(T_FOLLOW_VALUE* source, float value);
void FollowAnimation(T_FOLLOW_VALUE* source, float value);
void FollowDigits(T_FOLLOW_VALUE* source, float value);
void FollowTime(T_FOLLOW_VALUE* source, float value);
void FollowTexture(T_FOLLOW_VALUE* source, float value);
void FollowVisibility(T_FOLLOW_VALUE* source, float value);
void FollowBlinking(T_FOLLOW_VALUE* source, float value);
void FollowColour(T_FOLLOW_VALUE* source, float value);
void FollowOpacity(T_FOLLOW_VALUE* source, float value);
void FollowWorld(T_FOLLOW_VALUE* source, float value);
