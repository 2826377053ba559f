// Vertex program of the scene's materials.
//   c0 view   c8 camera position, far   c9 fog   c10 world   c14 world-view   c18 world-view-projection   c22 the last one
//   c26 ambient, self-illumination   c27 diffuse, opacity   c28 specular, mix   c30 c31 sky   c37 c38 sun
//   c39 world to shadow map   c43 size of its texels   c44 object to shadow box
vs_2_0
dcl_position v0
dcl_normal v1
dcl_color v2
dcl_texcoord v3
def c50, 0, 0.5, 1, 2
def c51, -1.442695, 0, 0, 0
def c52, -1, 1, -1, 0

m4x4 r0, v0, c18
mov oPos, r0
mov oT6, r0
m4x4 r0, v0, c22
mov oT7, r0

// r1 position in the world, r2 the way to it from the camera, r3 normal
m4x3 r1.xyz, v0, c10
mov r1.w, c50.z
sub r2.xyz, r1, c8
m3x3 r3.xyz, v1, c10
nrm r3.xyz, r3
#if map
// Lifted off the surface by a texel of the map, so that what lies in the same texel casts no shadow here.
mad r1.xyz, r3, c43.x, r1
m4x4 r0, r1, c39
mov oT5, r0
#endif

// The sky shines from all sides, most from its own.
dp3 r4.x, r3, c30
mad r4.x, r4.x, -c50.y, c50.y
mul r4.xyz, r4.x, c31
add r4.xyz, r4, c26.w
mul r4.xyz, r4, c27
add r4.xyz, r4, c26
#if bump
mov oD0.xyz, r4
#else
mul oD0.xyz, r4, v2
#endif
min oD0.w, v2.w, c27.w

dp3 r4.x, r3, -c37
max r4.x, r4.x, c50.x
mul r4.xyz, r4.x, c27
#if !bump
mul r4.xyz, r4, v2
#endif
mul oD1.xyz, r4, c38
mov oD1.w, c50.z

// Fog grows with the square of the distance.
dp3 r4.x, r2, r2
mul r4.x, r4.x, c9.x
mul r4.x, r4.x, c9.x
mul r4.x, r4.x, c51.x
exp oFog, r4.x

#if view
// Normal, way and light turn with the view.
m3x3 r3.xyz, v1, c14
nrm r3.xyz, r3
m4x3 r2.xyz, v0, c14
mov r5.xyz, -c37
m3x3 r4.xyz, r5, c0
#else
mov r4.xyz, -c37
#endif
#if bump
// The vertex colour is the tangent.
mad r5.xyz, v2, c50.w, -c50.z
#if view
m3x3 r6.xyz, r5, c14
#else
m3x3 r6.xyz, r5, c10
#endif
#else
mov r6.xyz, r3
#endif
#if view & !cube
// A flat map of the view looks back: half a turn about the upright axis.
mul r2.xyz, r2, c52
mul r3.xyz, r3, c52
mul r4.xyz, r4, c52
mul r6.xyz, r6, c52
#endif

mov oT0.xy, v3
mov oT0.z, c26.w
mov oT0.w, c28.w
mov oT1.xyz, r3
mov oT1.w, r4.x
mov oT2.xyz, r2
mov oT2.w, r4.y
mov oT3.xyz, r6
mov oT3.w, r4.z
#if box
m4x4 r0, v0, c44
mov oT4, r0
#endif
