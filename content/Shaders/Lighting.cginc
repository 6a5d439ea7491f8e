// Lights, ambient colours and fog of the engine's built-in shading. Colours are taken as they are written: nothing is converted.

struct Surface {
    vec3 position;      // in the world
    vec3 normal;
    vec3 albedo;
    float smoothness;   // 0 dull to 1 polished
    vec3 specular;
};

vec3 AmbientLight(vec3 normal) {
    vec3 side = normal.y > 0.0 ? ambientSkyColor.rgb : ambientGroundColor.rgb;
    return mix(ambientEquatorColor.rgb, side, abs(normal.y));
}

// Light that wraps around the edge a little, so that round things stay round in the dark half.
float Wrapped(float cosine) {
    float wrapped = clamp((cosine + 0.35) / 1.35, 0.0, 1.0);
    return wrapped * wrapped;
}

// What one light adds; toLight has length 1.
vec3 LitBy(Surface s, vec3 toLight, vec3 color) {
    vec3 toEye = normalize(_CameraPosition.xyz - s.position);
    vec3 halfway = normalize(toLight + toEye);
    float power = exp2(2.0 + s.smoothness * 8.0);
    float shine = pow(max(dot(s.normal, halfway), 0.0), power) * (power + 8.0) / 40.0;
    float front = smoothstep(-0.05, 0.15, dot(s.normal, toLight));
    return color * (s.albedo * Wrapped(dot(s.normal, toLight)) + s.specular * shine * front);
}

float PointFade(vec3 way, float range) {
    float share = clamp(1.0 - dot(way, way) / (range * range), 0.0, 1.0);
    return share * share;
}

// All lights of the object; the first is the directional one and may be shadowed.
vec3 LitByScene(Surface s, float shadow) {
    vec3 sum = vec3(0);
    for (int i = 0; i < _LightCount; i++) {
        vec3 way = _LightPosition[i].xyz - s.position * _LightPosition[i].w;
        bool isPoint = _LightPosition[i].w > 0.5;
        float strength = isPoint ? PointFade(way, _LightRange[i]) : shadow;
        if (strength > 0.0) sum += LitBy(s, normalize(way), _LightColor[i].rgb * strength);
    }
    return sum;
}

// The sky mirrored at a flat angle: what makes edges and wet floors shine.
vec3 Mirrored(Surface s) {
    vec3 toEye = normalize(_CameraPosition.xyz - s.position);
    float edge = pow(1.0 - max(dot(s.normal, toEye), 0.0), 4.0);
    return AmbientLight(reflect(-toEye, s.normal)) * s.specular * (0.25 + 2.0 * edge) * s.smoothness;
}

// Very bright places keep their colour and shape instead of turning white at once.
vec3 Softened(vec3 color) {
    vec3 above = max(color - 0.75, 0.0);
    return min(color, 0.75) + 0.25 * (1.0 - exp(-above * 4.0));
}

float FogShare(vec3 position) {
    float distance = length(position - _CameraPosition.xyz);
    float thickness = fogDensity * distance;
    if (fogMode < 0.5) return 0.0;
    if (fogMode < 1.5) return clamp((distance - fogStartDistance) / max(fogEndDistance - fogStartDistance, 0.0001), 0.0, 1.0);
    return 1.0 - exp(fogMode < 2.5 ? -thickness : -thickness * thickness);
}

vec3 Fogged(vec3 color, vec3 position) { return mix(color, fogColor.rgb, FogShare(position)); }
