/*
 * Holds the constants of air and water and picks one of three drag laws by the Reynolds number.
 * The constructors only fill the table that FluidDrag reads.
 */
#include "dynamics/medium.h"

#include "vuzivov/exact_math.h"

cGas::cGas()
    : cFluid{
          .temperature = 293.0f,
          .pressure = 101325.0f,
          .conductivity = 0.02534f,
          .viscosity = 1.85e-5f,
          .density = 1.2f,
          .inverseViscosity = 54054.05f,
          .densityOverViscosity = 64864.86f,
          .linearDrag = -4.35896e-5f,
          .intermediateDrag = -0.0024266711f,
          .quadraticDrag = 0.0024266711f,
      }
{
}

cLiquid::cLiquid()
    : cFluid{
          .temperature = 293.0f,
          .pressure = 101325.0f,
          .conductivity = 0.2534f,
          .viscosity = 0.00105f,
          .density = 1000.0f,
          .inverseViscosity = 952.381f,
          .densityOverViscosity = 952381.0f,
          .linearDrag = -0.002474004f,
          .intermediateDrag = -0.018281832f,
          .quadraticDrag = 0.018281832f,
      }
{
}

fvector FluidDrag(const cFluid& medium, const fvector& direction, float speed, float size)
{
    constexpr float laminar = 30.0f;
    constexpr float turbulent = 1000.0f;
    // Air at 1 m/s round a size of 0.01 m gives about 649, hence the middle law; at 10 m/s it
    // gives about 6486 and the last one. A medium of zeros gives 0, takes the first law and yields
    // no drag.
    const float reynolds = speed * size * medium.densityOverViscosity;
    if (reynolds < laminar)
        return direction * (-medium.linearDrag * size);
    if (reynolds < turbulent)
        return direction * (-medium.intermediateDrag * size * ExactPow(speed, 0.4f));
    return direction * (-medium.quadraticDrag * size * speed);
}
