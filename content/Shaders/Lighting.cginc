// Lights and ambient colours of the engine's built-in shading. Colours are taken as they are written: nothing is converted.

// Most machines that draw without a card spend their time here: no powers, roots or exponentials where a fraction does.

@include Fog.cginc

struct Surface {
    vec3 position;      // in the world
    vec3 normal;
    vec3 toEye;
    vec3 albedo;
    float smoothness;   // 0 dull to 1 polished
    float specular;
};

Surface SurfaceAt(vec3 position, vec3 normal, vec3 albedo, float smoothness, float specular) {
    return Surface(position, normal, normalize(_CameraPosition.xyz - position), albedo, smoothness, specular);
}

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
    float cosine = dot(s.normal, toLight);
    float glance = max(dot(s.normal, normalize(toLight + s.toEye)), 0.0);
    float power = 6.0 + 500.0 * s.smoothness * s.smoothness;
    float shine = glance / (power - power * glance + glance);
    float front = clamp(cosine * 5.0 + 0.25, 0.0, 1.0);
    return color * (s.albedo * Wrapped(cosine) + s.specular * shine * shine * front * (1.0 + power * 0.02));
}

float PointFade(vec3 way, float range) {
    float share = clamp(1.0 - dot(way, way) / (range * range), 0.0, 1.0);
    return share * share;
}

// All lights of the object; the first is the directional one and may be shadowed. LIGHTS is how many there may be.
vec3 LitByScene(Surface s, float shadow) {
    vec3 sum = LitBy(s, _LightPosition[0].xyz, _LightColor[0].rgb * shadow);
    for (int i = 1; i < LIGHTS; i++) {
        vec3 way = _LightPosition[i].xyz - s.position;
        sum += LitBy(s, normalize(way), _LightColor[i].rgb * PointFade(way, _LightRange[i]));
    }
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
