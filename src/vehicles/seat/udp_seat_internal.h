// What the two seats on the network share: a socket, and where their datagrams go.
#pragma once

#include <cmath>

#include "host/net/lookup.h"
#include "host/net/udp_socket.h"
#include "vehicles/car.h"
#include "vehicles/seat/seat_drivers_internal.h"

class cUdpSeat : public cMotionSeat
{
public:
    bool Init(const char*, uint32_t value, const char* address, uint16_t port) override
    {
        opened    = m_socket.CreateUDPSocket() && m_socket.UdpAllowBroadcast();
        m_value   = value;
        m_address = LookUpHostAddress(address).share();
        m_port    = port;
        return opened;
    }

protected:
    // Nowhere while the address isn't known: a broadcast would move the other seats of a venue.
    template <size_t SIZE>
    void Send(const uint8_t (&datagram)[SIZE]) const
    {
        const bool isKnown = m_address.wait_for(std::chrono::seconds(0)) == std::future_status::ready && m_address.get();
        if (isKnown)
            m_socket.UdpSendTo(*m_address.get(), m_port, datagram, SIZE);
    }

    // At walking pace the direction of travel is noise.
    static fvector WithoutSlowDrift(const cCar* car, fvector velocity)
    {
        constexpr float WALKING_PACE = 2;       // m/s
        if (std::abs(car->ForwardSpeed()) < WALKING_PACE)
            velocity.x = 0;
        return velocity;
    }

    uint32_t m_value = 0;

private:
    cUdpSocket                                  m_socket;
    std::shared_future<std::optional<uint32_t>> m_address;
    uint16_t                                    m_port = 0;
};
