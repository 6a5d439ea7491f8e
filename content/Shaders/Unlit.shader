@shader Fernhollow/Unlit
@include Fog.cginc
@include Unlit.cginc
@property _SrcBlend float 1
@property _DstBlend float 0
@property _ZWrite float 1
@tag CastShadow Yes
@pass
@blend _SrcBlend _DstBlend
@zwrite _ZWrite
@vertex
@include UnlitVertex.cginc
@fragment
void main() {
    vec4 base = texture(_MainTex, uv) * color;
    fragColor = vec4(Fogged(base.rgb, length(position - eye)), base.a);
}
