/*
 * Saves and loads one control record through a single field table, so that both directions agree
 * on order and width.
 */
#include "vehicles/input/device_record.h"

#include "dynamics/described_fields.h"

// The rows stand in stream order, mClutch before mTurn and mRoll before mDrivingHelps; moving one
// makes records already saved load wrongly.
constexpr T_FIELD_DESC FIELDS[] = {
    {"mButtons",      DESCRIBE_FIELD(T_DEVICE_RECORD, mButtons, FIELD_S32)},
    {"mAccel",        DESCRIBE_FIELD(T_DEVICE_RECORD, mAccel, FIELD_U8)},
    {"mBrake",        DESCRIBE_FIELD(T_DEVICE_RECORD, mBrake, FIELD_U8)},
    {"mPitchUp",      DESCRIBE_FIELD(T_DEVICE_RECORD, mPitchUp, FIELD_U8)},
    {"mPitchDown",    DESCRIBE_FIELD(T_DEVICE_RECORD, mPitchDown, FIELD_U8)},
    {"mClutch",       DESCRIBE_FIELD(T_DEVICE_RECORD, mClutch, FIELD_U8)},
    {"mTurn",         DESCRIBE_FIELD(T_DEVICE_RECORD, mTurn, FIELD_U8)},
    {"mRoll",         DESCRIBE_FIELD(T_DEVICE_RECORD, mRoll, FIELD_U8)},
    {"mDrivingHelps", DESCRIBE_FIELD(T_DEVICE_RECORD, mDrivingHelps, FIELD_U8)},
};
constexpr T_FIELD_TABLE TABLE = {FIELDS, std::size(FIELDS)};
// 4 bytes of buttons and 8 single bytes leave no padding. A new field trips this, and needs a row
// above as well.
static_assert(sizeof(T_DEVICE_RECORD) == DEVICE_RECORD_SIZE);

void SaveDeviceRecord(const T_DEVICE_RECORD* record, cByteWriter& stream)
{
    SaveDescribedFields(TABLE, record, stream);
}

void LoadDeviceRecord(T_DEVICE_RECORD* record, cByteReader& stream)
{
    LoadDescribedFields(TABLE, record, stream);
}
