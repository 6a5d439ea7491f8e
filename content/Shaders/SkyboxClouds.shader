@shader Skybox/Clouds
@property _MainTex texture black
@property _CloudColor color 1 1 1 0.8
@flat vec4 cloud = _CloudColor
@flat vec4 drift = _Time.x * vec4(0.0030, 0.0008, 0.0052, 0.0021)
@include SkyGradient.cginc
void main() {
    vec3 way = normalize(direction);
    // The same clouds twice, drifting at two speeds: they change their shape on the way.
    vec2 place = way.xz / (abs(way.y) + 0.22);
    float thickness = texture(_MainTex, place * 0.21 + drift.xy).r + texture(_MainTex, place * 0.47 + drift.zw).r * 0.6;
    float share = smoothstep(0.72, 1.1, thickness) * smoothstep(0.01, 0.16, way.y) * cloud.a;
    fragColor = WithoutBands(mix(Gradient(way), cloud.rgb, share));
}
