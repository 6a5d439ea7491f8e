@shader Fernhollow/Plume/Internal-ShadowCaster-Projector
// Black where a model stands between the light and the ground. The camera sits right on the models: nothing is cut off in front.
@tag CastShadow Yes
@pass
@depthclamp On
@cull Off
@vertex
void main() { gl_Position = _ViewProjection * _ObjectToWorld * vec4(ObjectPosition(), 1); }
@fragment
void main() { fragColor = vec4(0, 0, 0, 1); }
