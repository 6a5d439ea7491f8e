@shader Fernhollow/UI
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
void main() { fragColor = texture(_MainTex, uv) * color; }
