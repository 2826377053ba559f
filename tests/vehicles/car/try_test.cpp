/*
 * Puts two trucks in turn through standing, rolling, accelerating, braking, cornering and a
 * steering swerve, and prints what it measures. Nothing is asserted, so the figures have to be
 * read by eye. The state is saved once the truck has stood for two seconds; the manoeuvres after
 * the roll each begin by loading it.
 */
#include <gtest/gtest.h>
#include "support/proving_ground.h"
TEST(Try, All)
{
  for (const char* name : {"Anvil","Badger"}) {
    cProvingGround g;
    for (auto&b:cExecScope::boxes) printf("BOX %s\n", b.c_str());
    cCar* t = g.AddTruck(name);
    for (auto&b:cExecScope::boxes) printf("BOX %s\n", b.c_str());
    g.Run(2);
    auto& c = t->chassis;
    printf("stand %f %f %f comp %f load %f %f awake %d\n", t->body->mQ.x, t->body->mQ.y, t->body->mQ.z, c.suspensions[0].compression, c.wheels[0].tire.load, c.wheels[2].tire.load, t->body->mFlags);
    auto s0 = g.SaveState();
    SetCarSpeed(t, 10); t->drivetrain.gearbox.mGear=GEAR_NEUTRAL; t->drivetrain.gearbox.mMode&=~GEARBOX_AUTOMATIC;
    g.Run(10); printf("roll %f x %f\n", t->ForwardSpeed(), t->body->mQ.x);
    g.LoadState(s0); t->motor.mState=ENGINE_RUNNING; t->motor.mRpm=1000; t->device.record.mAccel=255;
    float time=0; int gear=2; bool h=0,q=0;
    // The flags h and q let each mark print once, at the first step beyond it.
    g.Run(40,[&]{time+=STEP_TIME; if(t->drivetrain.gearbox.mGear!=gear){gear=t->drivetrain.gearbox.mGear;printf(" gear %d at %.1f t %.2f\n",gear,Kmh(t),time);} if(!h&&Kmh(t)>100){h=1;printf("100 in %f\n",time);} if(!q&&t->body->mQ.y<-400){q=1;printf("400 in %f\n",time);}});
    printf("top %f x %f\n", Kmh(t), t->body->mQ.x);
    g.LoadState(s0); SetCarSpeed(t,100/3.6f); t->device.record.mBrake=255; float y=t->body->mQ.y;
    time=g.RunUntil([&]{return Kmh(t)<0.5;}); printf("brake %f m %f s\n", y-t->body->mQ.y,time); g.Run(15); printf("rev %f\n",Kmh(t));
    for (auto [kmh,turn] : {std::pair{14,127},{14,-127},{49,32}}) {
      g.LoadState(s0); SetCarSpeed(t,kmh/3.6f); t->device.record.mTurn=turn;
      // Holds the speed: 60 of throttle for each km/h missing, plus 40. At 12 of 14 km/h that
      // gives 160.
      g.Run(8,[&]{t->device.record.mAccel=std::clamp((kmh-Kmh(t))*60+40,0.f,255.f);});
      printf("turn %d v %f R %f lean %f\n",turn,Kmh(t),FVectorNorm(&t->body->mDQ)/t->body->mLocalRotVel.z,t->body->worldMatrix.m[2]);
    }
    for (int esp=0;esp<3;++esp){
    g.LoadState(s0); c.mESP=esp; SetCarSpeed(t,100/3.6f); float ax=0,mb=0; t->device.steeringExponent=2.4; time=0;
    // The steering closes a tenth of its gap to 127 at each step for one second, then fades by a
    // tenth per step.
    g.Run(4,[&]{time+=STEP_TIME; if(time<1) ax+=(127-ax)*0.1f; else ax-=ax*0.1f; t->device.record.mTurn=ax; mb=std::max(mb,std::fabs(c.mBeta));});
    printf("limit esp %d %f\n", esp, mb*57.3);}
  }
}
