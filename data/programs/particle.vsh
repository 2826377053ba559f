// A corner of a particle, from what is known of its start and its age.
//   c4 projection   c8 camera position   c9 fog   c10 world   c14 world-view   c27.w self-illumination   c31 sky
//   c37 c38 sun   c44 object to shadow box
vs_3_0
dcl_position v0
dcl_color v1
dcl_color1 v2
dcl_texcoord v3
dcl_texcoord1 v4
dcl_texcoord2 v5
dcl_texcoord3 v6
dcl_texcoord4 v7
dcl_position o0
dcl_color o1
dcl_texcoord o2.xy
#if box
dcl_2d s3
#endif
def c50, 0, 0.7853982, 1, 0.7071068
def c51, -1.442695, 0.8, 0, 0
def c52, 0, 0, 1, 0

// r0: where the particle is by now
mul r1.x, v4.x, v4.x
mad r0.xyz, v5, v4.x, v0
mul r2.x, v6.z, r1.x
mad r0.xyz, c52, r2.x, r0
mov r0.w, c50.z

// r3: the corner, turned and grown
mad r2.x, v5.w, v4.x, v7.z
mad r2.x, v6.w, r1.x, r2.x
add r2.x, r2.x, c50.y
sincos r3.xy, r2.x
mad r2.y, v4.y, v4.x, c50.z
mul r2.y, r2.y, c50.w
mul r2.yz, r2.y, v7.xxyy
mul r3.xy, r3, r2.yzzz
m4x3 r4.xyz, r0, c14
add r4.xy, r4, r3
mov r4.w, c50.z
m4x4 r5, r4, c4
mov o0, r5
mov o2.xy, v3

// Fog takes them away.
m4x3 r6.xyz, r0, c10
sub r6.xyz, r6, c8
dp3 r6.x, r6, r6
mul r6.x, r6.x, c9.x
mul r6.x, r6.x, c9.x
mul r6.x, r6.x, c51.x
exp r6.x, r6.x
mov r7, v1
sub r8, v2, r7
mad r7, r8, v7.w, r7
mul r7.w, r7.w, r6.x

// Lit by the sky, and by the sun the more, the higher it stands. All of a particle lies in the same light.
mul r1.xyz, c31, c51.y
mad_sat r1.xyz, c38, -c37.z, r1
sub r2.xyz, c50.z, r1
mad r1.xyz, r2, c27.w, r1
mul r7.xyz, r7, r1
#if box
m4x4 r1, r0, c44
rcp r1.w, r1.w
mul r1.xyz, r1, r1.w
mov r1.w, c50.x
texldl r1, r1, s3
mul r7.xyz, r7, r1
#endif
mov o1, r7
