// Shadows under an object, drawn on the triangles of the ground: a picture seen from above, and the sun's map.
//   c8 camera position   c9 fog   c18 to the screen   c32 world to picture   c39 world to shadow map
vs_2_0
dcl_position v0
dcl_color v2
def c51, -1.442695, 0, 0, 0

m4x4 r0, v0, c18
mov oPos, r0
m4x4 r0, v0, c32
mov oT0, r0
m4x4 r0, v0, c39
mov oT5, r0
mov oD0, v2
sub r1.xyz, v0, c8
dp3 r1.x, r1, r1
mul r1.x, r1.x, c9.x
mul r1.x, r1.x, c9.x
mul r1.x, r1.x, c51.x
exp oFog, r1.x
