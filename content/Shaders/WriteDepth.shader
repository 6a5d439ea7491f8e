@shader Fernhollow/Postprocess/WriteDepth
// Distance from the shadow camera. It sits right on the models: nothing is cut off in front.
@include ShadowReach.cginc
@include CasterOpacity.cginc
@tag CastShadow Yes
@pass
@depthclamp On
@cull Off
@shared
VARYING float depth;
@vertex
void main() {
    vec4 view = _View * _ObjectToWorld * vec4(ObjectPosition(), 1);
    depth = -view.z / SHADOW_REACH;
    gl_Position = _Projection * view;
}
@fragment
void main() {
    // There is no half of a distance: what fades in has its shadow from the middle of it on.
    if (opacity < 0.5) discard;
    fragColor = vec4(vec3(clamp(depth, 0.0, 0.99)), 1);
}
