// Distance dims everything towards the fog's colour.
@flat vec3 eye = _CameraPosition.xyz
@flat vec3 fogTint = fogColor.rgb
@flat vec4 fogCurve = FogCurve()

// Scale and start of fog that grows evenly, or its density and whether that counts squared.
vec4 FogCurve() {
    float scale = 1.0 / max(fogEndDistance - fogStartDistance, 0.0001);
    if (fogMode < 0.5) return vec4(0);
    return fogMode < 1.5 ? vec4(scale, -fogStartDistance * scale, 0, 0) : vec4(0, 0, fogDensity, fogMode < 2.5 ? 0 : 1);
}

// Close to exp(-x) for x from 0 on.
float Fading(float x) { return 1.0 / (1.0 + x * (1.0 + x * (0.48 + x * 0.235))); }

float FogShare(float distance) {
    float thickness = fogCurve.z * distance;
    return clamp(distance * fogCurve.x + fogCurve.y, 0.0, 1.0) + 1.0 - Fading(thickness * mix(1.0, thickness, fogCurve.w));
}

vec3 Fogged(vec3 color, float distance) { return mix(color, fogTint, FogShare(distance)); }
