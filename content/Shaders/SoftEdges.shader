@shader Fernhollow/Postprocess/SoftEdges
// Anti-aliasing by post-processing: takes the steps out of the edges of a picture that was drawn with one sample for each pixel. Textures without hard edges stay as they are.
@property _MainTex texture white
@pass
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
    vec2 texel = _ScreenSize.zw;
    vec3 own = texture(_MainTex, uv).rgb;
    vec3 left = texture(_MainTex, uv - vec2(texel.x, 0)).rgb, right = texture(_MainTex, uv + vec2(texel.x, 0)).rgb;
    vec3 below = texture(_MainTex, uv - vec2(0, texel.y)).rgb, above = texture(_MainTex, uv + vec2(0, texel.y)).rgb;
    vec3 around = (left + right + below + above) * 0.25;
    // Green is most of what the eye takes for brightness.
    float darkest = min(own.g, min(min(left.g, right.g), min(below.g, above.g)));
    float range = max(own.g, max(max(left.g, right.g), max(below.g, above.g))) - darkest;
    // A pixel that differs from those around it, as the corner of a step does, takes the most of their colour.
    float step = clamp(abs(around.g - own.g) / (range + 0.001) - 0.1, 0.0, 1.0);
    fragColor = vec4(mix(own, around, step * 0.9 * clamp(range * 14.0 - 0.4, 0.0, 1.0)), 1);
}
