// First the place of what is nearest, so that a see-through model does not show its own far side.
@pass
@keywords _ALPHATEST_ON
@colormask 0
@vertex
@include ModelVertex.cginc
@fragment
void main() {
#ifdef _ALPHATEST_ON
    if (texture(_MainTex, uv).a * color.a < _Cutoff) discard;
#endif
    fragColor = vec4(0);
}
