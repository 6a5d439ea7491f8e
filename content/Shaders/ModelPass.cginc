@pass
@keywords _ALPHATEST_ON _DISSOLVABLE_ON _MAIN_FX_SIDE_LIT _MAIN_FX_RIM_LIT _ADDON_FX_FLUXAY _ADDON_FX_FLUXAYMASKED _VIEW_LIGHT_ON _SPOT_POINT_LIGHT_ON _USER_VERTEX_DIRECTIONAL_LIGHT_ON
@blend _SrcBlend _DstBlend
@zwrite _ZWrite
@ztest _ZTest
@vertex
@include ModelVertex.cginc
@fragment
float Noise(vec2 p) {
    vec2 cell = floor(p), part = fract(p);
    part = part * part * (3.0 - 2.0 * part);
    vec4 corners = fract(sin(vec4(cell.x, cell.x + 1.0, cell.x, cell.x + 1.0) * 127.1 + vec4(cell.yy, cell.yy + 1.0) * 311.7) * 43758.5453);
    return mix(mix(corners.x, corners.y, part.x), mix(corners.z, corners.w, part.x), part.y);
}

void main() {
    vec4 base = texture(_MainTex, uv) * color;
#ifdef _ALPHATEST_ON
    if (base.a < _Cutoff) discard;
#endif
    Surface s = SurfaceAt(position, normalize(normal), base.rgb, smoothness, specular);
    vec3 light = s.albedo * AmbientLight(s.normal) * ambientScale + LitByScene(s, 1.0) * directScale;
    light += s.albedo * (userLight + UserSpotLight(position)) + Mirrored(s) * mirrorScale;

    float rim = 1.0 - max(dot(s.normal, s.toEye), 0.0);
    rim *= rim * rim;
#ifdef _MAIN_FX_RIM_LIT
    light += _RimColor.rgb * rim * _RimColor.a;
#endif
#ifdef _MAIN_FX_SIDE_LIT
    light += _RimColor.rgb * rim * max(s.normal.x * _View[0][0] + s.normal.z * _View[2][0], 0.0) * _RimColor.a;
#endif
#if defined(_ADDON_FX_FLUXAY) || defined(_ADDON_FX_FLUXAYMASKED)
    vec3 flow = mix(_FluxayColor1.rgb, _FluxayColor2.rgb, Noise(uv * 6.0 + _FluxaySpeed.yx * _Time.x * 4.0)) * texture(_FluxayTex, uv * _FluxayTex_ST.xy + _FluxaySpeed.xy * _Time.x).rgb;
#ifdef _ADDON_FX_FLUXAYMASKED
    flow *= texture(_FluxayMaskTex, uv).r;
#endif
    light += flow;
#endif
#ifdef _DISSOLVABLE_ON
    // In its first second it turns grey, in the next it falls to pieces whose edges glow.
    light = mix(light, vec3(dot(light, vec3(0.3, 0.59, 0.11))), min(_DissolveTimeline, 1.0));
    float gone = clamp(_DissolveTimeline - 1.0, 0.0, 1.0);
    float left = Noise(uv * 24.0) * 0.7 + Noise(uv * 61.0) * 0.3 - gone * 1.08 + 0.04;
    if (left < 0.0) discard;
    light += _RimColor.rgb * (1.0 - smoothstep(0.0, 0.08, left)) * 2.0 * min(gone * 8.0, 1.0);
#endif
    fragColor = vec4(Fogged(Softened(light), s.distance), base.a * opacity);
}
