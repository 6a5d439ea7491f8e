@shader Fernhollow/FloatingText
// What rises from the things of a place, such as numbers: nothing hides it.
@include Fog.cginc
@include Unlit.cginc
@queue 3000
@tag RenderType Transparent
@pass
@blend SrcAlpha OneMinusSrcAlpha
@ztest Always
@zwrite Off
@cull Off
@vertex
@include UnlitVertex.cginc
@fragment
void main() { fragColor = texture(_MainTex, uv) * color; }
