// Distance dims everything towards the fog's colour.

// Close to exp(-x) for x from 0 on.
float Fading(float x) { return 1.0 / (1.0 + x * (1.0 + x * (0.48 + x * 0.235))); }

float FogShare(vec3 position) {
    float distance = length(position - _CameraPosition.xyz), thickness = fogDensity * distance;
    if (fogMode < 0.5) return 0.0;
    if (fogMode < 1.5) return clamp((distance - fogStartDistance) / max(fogEndDistance - fogStartDistance, 0.0001), 0.0, 1.0);
    return 1.0 - Fading(fogMode < 2.5 ? thickness : thickness * thickness);
}

vec3 Fogged(vec3 color, vec3 position) { return mix(color, fogColor.rgb, FogShare(position)); }
