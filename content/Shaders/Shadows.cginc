// The model shadows that one small camera draws around the casters; see the two caster shaders.
#if defined(USE_PROJECTOR_SHADOW) || defined(USE_SIMPLE_SHADOW)
#define MODEL_SHADOWS
uniform mat4 _MyWorld2ShadowProj;
uniform sampler2D _MyShadowMap;
uniform float _ShadowIntensity = 1.0;       // what is left of the light
uniform vec4 _ShadowDepthBufferParams;
// Where a point lies in the picture. Single numbers find room beside other vectors, of which cards hand on few.
VARYING float shadowX;
VARYING float shadowY;
VARYING float shadowZ;
flat VARYING float shadowLight;

// For the vertex stage: the shadow camera has no perspective, so that the places between the corners follow.
vec3 ShadowPlace(vec3 position) { return (_MyWorld2ShadowProj * vec4(position, 1)).xyz * 0.5 + 0.5; }

float ModelShadow() {
    vec3 place = vec3(shadowX, shadowY, shadowZ);
    // Beside the picture there are no casters; before its near plane the point lies above them.
    if (any(lessThan(place, vec3(0))) || any(greaterThan(place.xy, vec2(1)))) return 1.0;
#ifdef USE_PROJECTOR_SHADOW
    return mix(shadowLight, 1.0, texture(_MyShadowMap, place.xy).r);
#else
    float near = 1.0 / _ShadowDepthBufferParams.w, far = _ShadowDepthBufferParams.y / _ShadowDepthBufferParams.w;
    float depth = (near + place.z * (far - near)) / SHADOW_REACH, lit = 0.0;
    // Depths must not be mixed, so the answers of neighbouring texels are.
    vec2 texel = place.xy * vec2(textureSize(_MyShadowMap, 0)) - 0.5, part = fract(texel);
    for (int i = 0; i < 4; i++) {
        vec2 corner = vec2(i & 1, i >> 1);
        float seen = texture(_MyShadowMap, (floor(texel) + corner + 0.5) / vec2(textureSize(_MyShadowMap, 0))).r;
        vec2 share = mix(1.0 - part, part, corner);
        lit += seen < 0.996 && seen + 0.01 < depth ? 0.0 : share.x * share.y;
    }
    return mix(shadowLight, 1.0, lit);
#endif
}
#else
float ModelShadow() { return 1.0; }
#endif
