// What a car sounds like.
#pragma once

class cCar;

class cCarSound
{
};
