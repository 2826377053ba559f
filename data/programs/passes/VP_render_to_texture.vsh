// What a view covers: the place alone.
vs_2_0
dcl_position v0
m4x4 r0, v0, c18
mov oPos, r0
