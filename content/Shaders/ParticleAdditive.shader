@shader Fernhollow/Particles/Additive
@include Fog.cginc
@include Unlit.cginc
@queue 3000
@tag RenderType Transparent
@pass
@blend SrcAlpha One
@zwrite Off
@cull Off
@vertex
@include UnlitVertex.cginc
@fragment
void main() {
    vec4 base = texture(_MainTex, uv) * color;
    // Light that is added fades into fog instead of taking its colour.
    fragColor = vec4(base.rgb, base.a * (1.0 - FogShare(length(position - eye))));
}
