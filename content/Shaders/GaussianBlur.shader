@shader Fernhollow/Postprocess/GaussianBlur
@property _MainTex texture white
@property _TexelSize float 0.002
@pass
@keywords USE_VBLUR
@cull Off
@ztest Always
@zwrite Off
@shared
VARYING vec2 uv;
@vertex
void main() {
    uv = inUV0;
    gl_Position = vec4(inPosition.xy, 0, 1);
}
@fragment
void main() {
#ifdef USE_VBLUR
    vec2 texel = vec2(0, _TexelSize);
#else
    vec2 texel = vec2(_TexelSize, 0);
#endif
    // Between two texels the card mixes them: five reads weigh nine.
    vec4 sum = texture(_MainTex, uv) * 0.2270270;
    for (int side = -1; side <= 1; side += 2) {
        sum += texture(_MainTex, uv + texel * 1.3846154 * side) * 0.3162162;
        sum += texture(_MainTex, uv + texel * 3.2307692 * side) * 0.0702703;
    }
    fragColor = sum;
}
