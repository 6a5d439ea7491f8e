@shader Fernhollow/Text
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
// The glyphs are in the alpha of the font's texture.
void main() { fragColor = vec4(color.rgb, color.a * texture(_MainTex, uv).a); }
