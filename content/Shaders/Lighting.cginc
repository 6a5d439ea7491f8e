// Lights and ambient colours of the engine's built-in shading. Colours are taken as they are written: nothing is converted.

// Most machines that draw without a card spend their time here: no powers, roots or exponentials where a fraction does.

@include Fog.cginc
@flat vec3 ambientAbove = ambientSkyColor.rgb
@flat vec3 ambientAside = ambientEquatorColor.rgb
@flat vec3 ambientBelow = ambientGroundColor.rgb
@flat vec3 toSun = _LightPosition[0].xyz
@flat vec3 sunlight = _LightColor[0].rgb
@flat vec4 lamp = vec4(_LightPosition[1].xyz, _LightRange[1])
@flat vec3 lamplight = _LightColor[1].rgb

struct Surface {
    vec3 position;      // in the world
    vec3 normal;
    vec3 toEye;
    float distance;
    vec3 albedo;
    float smoothness;   // 0 dull to 1 polished
    float specular;
};

Surface SurfaceAt(vec3 position, vec3 normal, vec3 albedo, float smoothness, float specular) {
    vec3 way = eye - position;
    float squared = dot(way, way), inverse = inversesqrt(squared);
    return Surface(position, normal, way * inverse, squared * inverse, albedo, smoothness, specular);
}

vec3 AmbientLight(vec3 normal) {
    return mix(ambientAside, normal.y > 0.0 ? ambientAbove : ambientBelow, abs(normal.y));
}

// Light that wraps around the edge a little, so that round things stay round in the dark half.
float Wrapped(float cosine) {
    float wrapped = clamp((cosine + 0.35) / 1.35, 0.0, 1.0);
    return wrapped * wrapped;
}

// What one light adds; toLight has length 1. Plain light leaves out what shines.
vec3 LitBy(Surface s, vec3 toLight, vec3 color) {
    float cosine = dot(s.normal, toLight);
#ifdef PLAIN_LIGHT
    return color * s.albedo * Wrapped(cosine);
#else
    // With the direction half way between light and eye, whose length follows from their angle.
    float glance = max(cosine + dot(s.normal, s.toEye), 0.0) * inversesqrt(2.0 + 2.0 * dot(toLight, s.toEye) + 1e-6);
    float power = 6.0 + 500.0 * s.smoothness * s.smoothness;
    float shine = glance / (power - power * glance + glance);
    float front = clamp(cosine * 5.0 + 0.25, 0.0, 1.0);
    return color * (s.albedo * Wrapped(cosine) + s.specular * shine * shine * front * (1.0 + power * 0.02));
#endif
}

// What a light at a point adds; its range is in w.
vec3 LitByPoint(Surface s, vec4 light, vec3 color) {
    vec3 way = light.xyz - s.position;
    float share = clamp(1.0 - dot(way, way) / (light.w * light.w), 0.0, 1.0);
    return LitBy(s, normalize(way), color * share * share);
}

// All lights of the object; the first is the directional one and may be shadowed. LIGHTS is how many there may be.
vec3 LitByScene(Surface s, float shadow) {
    vec3 sum = LitBy(s, toSun, sunlight * shadow);
#if LIGHTS > 1
    sum += LitByPoint(s, lamp, lamplight);
#endif
    for (int i = 2; i < LIGHTS; i++) sum += LitByPoint(s, vec4(_LightPosition[i].xyz, _LightRange[i]), _LightColor[i].rgb);
    return sum;
}

// The sky mirrored at a flat angle: what makes edges and wet floors shine.
vec3 Mirrored(Surface s) {
    float edge = 1.0 - max(dot(s.normal, s.toEye), 0.0);
    edge *= edge;
    return AmbientLight(reflect(-s.toEye, s.normal)) * (s.specular * (0.25 + 2.0 * edge * edge) * s.smoothness);
}

// Very bright places keep their colour and shape instead of turning white at once.
vec3 Softened(vec3 color) {
    vec3 above = max(color - 0.75, 0.0);
    return min(color, 0.75) + above / (1.0 + above * 4.0);
}
