// Lights that the game chooses and publishes itself, and its overall scales.
uniform float _User_GlobalDirectLightIntensity = 1.0;
uniform float _User_GlobalIndirectDiffuseIntensity = 1.0;
uniform float _User_GlobalIndirectSpecularIntensity = 1.0;
@flat float directScale = _User_GlobalDirectLightIntensity
@flat float ambientScale = _User_GlobalIndirectDiffuseIntensity
@flat float mirrorScale = _User_GlobalIndirectSpecularIntensity

uniform vec4 _User_4LightPosX0, _User_4LightPosY0, _User_4LightPosZ0, _User_4LightAtten0;
uniform vec4 _User_4LightPosX1, _User_4LightPosY1, _User_4LightPosZ1, _User_4LightAtten1;
uniform vec4 _User_LightColor[8];
uniform int _User_LightCount;
uniform vec4 _View_LightColor, _View_LightAtten;
uniform vec4 _SpotPointLight_Position, _SpotPointLight_Color, _SpotPointLight_Atten;
uniform vec4 _User_WorldSpaceLightPos0, _User_LightColor0;

// Falls to nothing at the light's range; square is the squared distance by the squared range.
float UserFade(float square) {
    float end = clamp(1.0 - (square - 0.64) / 0.36, 0.0, 1.0);
    return end / (1.0 + 25.0 * square);
}

// For the vertex stage: the game's small lights, which are many, and its own directional one.
vec3 UserVertexLight(vec3 position, vec3 normal) {
    vec3 sum = vec3(0);
    for (int i = 0; i < min(_User_LightCount, 8); i++) {
        int k = i & 3;
        vec3 place = i < 4 ? vec3(_User_4LightPosX0[k], _User_4LightPosY0[k], _User_4LightPosZ0[k]) : vec3(_User_4LightPosX1[k], _User_4LightPosY1[k], _User_4LightPosZ1[k]);
        vec3 way = place - position;
        // The factor is 25 by the squared range.
        float fade = UserFade(dot(way, way) * (i < 4 ? _User_4LightAtten0[k] : _User_4LightAtten1[k]) / 25.0);
        sum += _User_LightColor[i].rgb * fade * Wrapped(dot(normal, normalize(way)));
    }
#ifdef _USER_VERTEX_DIRECTIONAL_LIGHT_ON
    sum += _User_LightColor0.rgb * Wrapped(dot(normal, _User_WorldSpaceLightPos0.xyz));
#endif
    return sum;
}

// For the fragment stage: the light around the viewer and the one around a chosen spot.
vec3 UserSpotLight(vec3 position) {
    vec3 sum = vec3(0);
#ifdef _VIEW_LIGHT_ON
    vec3 fromEye = position - _CameraPosition.xyz;
    vec3 forward = -vec3(_View[0][2], _View[1][2], _View[2][2]);
    float along = dot(fromEye, forward);
    vec3 aside = fromEye - forward * along;
    sum += _View_LightColor.rgb / ((1.0 + _View_LightAtten.x * dot(aside, aside)) * (1.0 + _View_LightAtten.y * along * along));
#endif
#ifdef _SPOT_POINT_LIGHT_ON
    float distance = length(_SpotPointLight_Position.xyz - position) * _SpotPointLight_Atten.y;
    sum += _SpotPointLight_Color.rgb * (1.0 - smoothstep(_SpotPointLight_Atten.z, _SpotPointLight_Atten.w, distance));
#endif
    return sum;
}
