// A sky that goes from one colour below to another above.
@property _Color1 color 0.36 0.58 0.86 1
@property _Color2 color 0.86 0.90 0.93 1
@property _Intensity float 1
@property _Exponent float 1
@property _UpVector vector 0 1 0 0
@flat vec3 above = _Color1.rgb * _Intensity
@flat vec3 below = _Color2.rgb * _Intensity
@flat vec4 up = vec4(normalize(_UpVector.xyz), _Exponent)
@queue 1000
@pass
@cull Off
@zwrite Off
@shared
VARYING vec3 direction;
@vertex
void main() {
    // A parallel view sees one direction everywhere; it gets the sky of an ordinary lens instead.
    bool parallel = _Projection[3][3] > 0.5;
    vec2 lens = parallel ? vec2(1.73 * _ScreenSize.y * _ScreenSize.z, 1.73) : vec2(_Projection[0][0], _Projection[1][1]);
    vec2 shift = parallel ? vec2(0) : vec2(_Projection[2][0], _Projection[2][1]);
    direction = transpose(mat3(_View)) * vec3((inPosition.xy + shift) / lens, -1);
    gl_Position = vec4(inPosition.xy, 1, 1);
}
@fragment
vec3 Gradient(vec3 way) {
    return mix(below, above, pow(dot(way, up.xyz) * 0.5 + 0.5, up.w));
}

// Half a step of noise hides the bands of eight-bit colours.
vec4 WithoutBands(vec3 color) {
    float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
    return vec4(color + (noise - 0.5) / 255.0, 1);
}
