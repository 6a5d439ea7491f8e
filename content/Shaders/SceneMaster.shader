@shader Fernhollow/Scene/Master
// Scenery: lit by the engine's lights and by the game's own ones, receives model shadows.
@include Lighting.cginc
@include ShadowReach.cginc
@include Shadows.cginc
@include UserLights.cginc
@property _Color color 1 1 1 1
@property _MainTex texture white
@property _BumpMap texture normal
@property _Smoothness range 0 1 0.3
@property _Specular range 0 1 0.12
@property _Cutoff range 0 1 0.5
@property _SrcBlend float 1
@property _DstBlend float 0
@property _ZWrite float 1
@property _ShadowType float 2
@property _PlaneReflection float 0
@property _RefIntensity float 1
@property _RefDisScaleFactor float 1
@property _RefFresnelRange float 1
@property _HazeShare range 0 1 0
@property _RimBias float 0
@property _RimIntensity float 0
@flat float smoothness = _Smoothness
@flat float specular = _Specular
@flat float hazeShare = _HazeShare
@tag RenderType Opaque
@pass
@keywords PLAIN_LIGHT _ALPHATEST_ON _NORMALMAP _USE_PLANAR_REFLECTION _PLANEREFLECTION_BUMPY USE_PROJECTOR_SHADOW USE_SIMPLE_SHADOW _VIEW_LIGHT_ON _SPOT_POINT_LIGHT_ON _USER_VERTEX_DIRECTIONAL_LIGHT_ON
@blend _SrcBlend _DstBlend
@zwrite _ZWrite
@shared
VARYING vec3 position;
VARYING vec3 normal;
VARYING vec4 color;
VARYING vec2 uv;
VARYING vec2 lightmapUV;
VARYING vec3 userLight;
@vertex
void main() {
    vec4 place = _ObjectToWorld * vec4(ObjectPosition(), 1);
    position = place.xyz;
    normal = ToWorldNormal(ObjectNormal());
    color = inColor * _Color;
    uv = inUV0 * _MainTex_ST.xy + _MainTex_ST.zw;
    lightmapUV = inUV1 * _LightmapST.xy + _LightmapST.zw;
    userLight = UserVertexLight(position, normal);
#ifdef MODEL_SHADOWS
    vec3 inShadows = ShadowPlace(position);
    shadowX = inShadows.x;
    shadowY = inShadows.y;
    shadowZ = inShadows.z;
    shadowLight = _ShadowType > 1.5 ? _ShadowIntensity : 1.0;
#endif
    gl_Position = _ViewProjection * place;
}
@fragment
#if defined(_PLANEREFLECTION_BUMPY)
// Ripples drift over the world's ground: two layers of them, so that the pattern never returns.
vec3 Bumped(vec3 n) {
    vec2 first = texture(_BumpMap, position.xz * 0.13 + _Time.x * vec2(0.011, 0.017)).xy, second = texture(_BumpMap, position.zx * 0.21 - _Time.x * vec2(0.019, 0.008)).xy;
    vec2 slope = (first + second - 1.0) * (0.06 * _RefDisScaleFactor);
    return normalize(n + vec3(slope.x, 0, slope.y));
}
#elif defined(_NORMALMAP)
// The bumps' own axes follow from how the texture lies on the screen: meshes need no tangents.
vec3 Bumped(vec3 n) {
    vec3 bump = texture(_BumpMap, uv).xyz * 2.0 - 1.0;
    vec3 dx = dFdx(position), dy = dFdy(position);
    vec2 ux = dFdx(uv), uy = dFdy(uv);
    vec3 right = dx * uy.y - dy * ux.y, up = dy * ux.x - dx * uy.x;
    float size = max(dot(right, right), dot(up, up));
    if (size < 1e-12) return n;
    return normalize((right * bump.x + up * bump.y) * inversesqrt(size) + n * bump.z);
}
#else
vec3 Bumped(vec3 n) { return n; }
#endif

// How much of what lies around a level mirror it shows. A flat view mirrors more than a steep one.
float MirrorShare(Surface s) {
    return clamp(_RefIntensity * pow(1.0 - max(dot(s.normal, s.toEye), 0.0), _RefFresnelRange), 0.0, 1.0);
}

#ifdef _USE_PLANAR_REFLECTION
uniform sampler2D _MirrorPicture;

// What stands around a level mirror, seen from below: its picture stands on its head.
vec3 WithMirror(vec3 light, Surface s) {
    vec2 place = gl_FragCoord.xy * _ScreenSize.zw;
    vec3 mirrored = texture(_MirrorPicture, vec2(place.x, 1.0 - place.y) + s.normal.xz * 0.5).rgb;
    float rim = max(1.0 - max(dot(s.normal, s.toEye), 0.0) - _RimBias, 0.0);
    return mix(light, mirrored, MirrorShare(s)) + ambientAbove * (_RimIntensity * rim * rim);
}
#endif

void main() {
    vec4 base = texture(_MainTex, uv) * color;
#ifdef _ALPHATEST_ON
    if (base.a < _Cutoff) discard;
#endif
    Surface s = SurfaceAt(position, Bumped(normalize(normal)), base.rgb, smoothness, specular);
    float shadow = ModelShadow();
#ifdef LIGHTMAP
    vec3 light = s.albedo * texture(_Lightmap, lightmapUV).rgb * mix(0.5, 1.0, shadow);
#else
    vec3 light = s.albedo * AmbientLight(s.normal) * ambientScale * mix(0.5, 1.0, shadow) + LitByScene(s, shadow) * directScale;
#endif
    light += s.albedo * (userLight + UserSpotLight(position));
#ifdef _USE_PLANAR_REFLECTION
    light = WithMirror(light, s);
#else
    // Water that mirrors no picture has the colour of the haze above it.
    if (hazeShare > 0.0) light = mix(light, fogTint, hazeShare * MirrorShare(s));
#ifndef PLAIN_LIGHT
    light += Mirrored(s) * mirrorScale * (_PlaneReflection > 0.5 ? 1.0 + 2.0 * _RefIntensity : 1.0);
#endif
#endif
    fragColor = vec4(Fogged(Softened(light), s.distance), base.a);
}
