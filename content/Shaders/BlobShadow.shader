@shader Fernhollow/BlobShadow
@include Fog.cginc
@include Unlit.cginc
@queue 3000
@tag RenderType Transparent
@pass
@blend DstColor Zero
@zwrite Off
@cull Off
@vertex
@include UnlitVertex.cginc
@fragment
// The texture is light at its edge; the ground's colour is multiplied by it.
void main() {
    vec4 base = texture(_MainTex, uv) * color;
    fragColor = vec4(mix(vec3(1), base.rgb, base.a * (1.0 - FogShare(length(position - eye)))), 1);
}
