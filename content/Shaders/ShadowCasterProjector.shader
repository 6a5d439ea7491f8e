@shader Fernhollow/Plume/Internal-ShadowCaster-Projector
// Black where a model stands between the light and the ground, grey while it fades. The camera sits right on the models: nothing is cut off in front.
@include CasterOpacity.cginc
@tag CastShadow Yes
@pass
@depthclamp On
@cull Off
@vertex
void main() { gl_Position = _ViewProjection * _ObjectToWorld * vec4(ObjectPosition(), 1); }
@fragment
void main() { fragColor = vec4(vec3(1.0 - opacity), 1); }
