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

// What four lights add, the first of them with this number; x, y and z lead to them. All at once: a loop over single ones would fetch each of its numbers anew
// for every vertex.
vec3 FourLights(vec4 x, vec4 y, vec4 z, vec4 atten, int first, vec3 normal) {
    vec4 square = x * x + y * y + z * z;
    vec4 wrapped = clamp(((x * normal.x + y * normal.y + z * normal.z) * inversesqrt(square + 1e-12) + 0.35) / 1.35, 0.0, 1.0);
    // The factor is 25 by the squared range, at which the light has fallen to nothing.
    square *= atten;
    vec4 fade = clamp((1.0 - square / 25.0) / 0.36, 0.0, 1.0) / (1.0 + square);
    vec4 light = fade * wrapped * wrapped * vec4(lessThan(ivec4(first, first + 1, first + 2, first + 3), ivec4(_User_LightCount)));
    return _User_LightColor[first].rgb * light.x + _User_LightColor[first + 1].rgb * light.y
        + _User_LightColor[first + 2].rgb * light.z + _User_LightColor[first + 3].rgb * light.w;
}

// For the vertex stage: the game's small lights, which are many, and its own directional one.
vec3 UserVertexLight(vec3 position, vec3 normal) {
    vec3 sum = FourLights(_User_4LightPosX0 - position.x, _User_4LightPosY0 - position.y, _User_4LightPosZ0 - position.z, _User_4LightAtten0, 0, normal)
        + FourLights(_User_4LightPosX1 - position.x, _User_4LightPosY1 - position.y, _User_4LightPosZ1 - position.z, _User_4LightAtten1, 4, normal);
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
