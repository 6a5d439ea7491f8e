@shader Skybox/Clouds
@property _MainTex texture black
@property _CloudColor color 1 1 1 0.8
@include SkyGradient.cginc
void main() {
    vec3 way = normalize(direction);
    // The same clouds twice, drifting at two speeds: they change their shape on the way.
    vec2 place = way.xz / (abs(way.y) + 0.22);
    float thickness = texture(_MainTex, place * 0.21 + _Time.x * vec2(0.0030, 0.0008)).r + texture(_MainTex, place * 0.47 + _Time.x * vec2(0.0052, 0.0021)).r * 0.6;
    float share = smoothstep(0.72, 1.1, thickness) * smoothstep(0.01, 0.16, way.y) * _CloudColor.a;
    fragColor = WithoutBands(mix(Gradient(way), _CloudColor.rgb, share));
}
