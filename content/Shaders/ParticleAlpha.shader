@shader Fernhollow/Particles/Alpha
@include Fog.cginc
@include Unlit.cginc
@queue 3000
@tag RenderType Transparent
@pass
@blend SrcAlpha OneMinusSrcAlpha
@zwrite Off
@cull Off
@vertex
@include UnlitVertex.cginc
@fragment
void main() {
    vec4 base = texture(_MainTex, uv) * color;
    fragColor = vec4(Fogged(base.rgb, length(position - eye)), base.a);
}
