// What the sun sees: where each point lies and how far away it is.
vs_2_0
dcl_position v0
dcl_texcoord v3
m4x4 r0, v0, c18
mov oPos, r0
mov oT0.xy, v3
mov oT1.xy, r0.zwzw
