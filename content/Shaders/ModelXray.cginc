// Where something stands in front of the model its outline glows through.
@pass
@blend SrcAlpha One
@zwrite Off
@ztest Greater
@vertex
@include ModelVertex.cginc
@fragment
uniform float _HidesOutlines;   // for a camera that is not the viewer's own

void main() {
    float rim = 1.0 - max(dot(normalize(normal), normalize(_CameraPosition.xyz - position)), 0.0);
    fragColor = vec4(_RimColor.rgb * texture(_XrayTex, uv).rgb, (0.15 + 0.85 * rim * rim) * _RimColor.a * _Alpha * (1.0 - _HidesOutlines));
}
