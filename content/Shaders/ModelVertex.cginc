void main() {
    vec4 place = _ObjectToWorld * vec4(ObjectPosition(), 1);
    position = place.xyz;
    normal = ToWorldNormal(ObjectNormal());
    color = inColor * _Color * vec4(_TintColor.rgb, 1);
    uv = inUV0 * _MainTex_ST.xy + _MainTex_ST.zw;
    userLight = UserVertexLight(position, normal);
    gl_Position = _ViewProjection * place;
}
