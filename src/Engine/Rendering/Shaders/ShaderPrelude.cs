/*
 * Holds the GLSL text that shader code is built on: the version line, the uniform blocks, and the
 * inputs and helper functions of the vertex and fragment stages. VARYING becomes "out" in the
 * vertex part and "in" in the fragment part, so one declaration can serve both stages. LIGHTMAP
 * and SKINNED switch sections on, so their defines must stand before the text that tests them.
 */
namespace Engine;

/// <summary>The code that stands before every shader's own: inputs, blocks of uniforms and what follows from them.</summary>
static class ShaderPrelude
{
    /// <summary>
    /// GLSL takes the version line only ahead of all other code.
    /// </summary>
    internal const string Version = "#version 330 core\n";

    /// <summary>
    /// Under std140 each element of a float array takes 16 bytes: _LightRange fills 80, and
    /// _LightCount sits at byte 240.
    /// </summary>
    internal const string Common = """
        layout(std140) uniform Camera {
            mat4 _View; mat4 _Projection; mat4 _ViewProjection;
            vec4 _CameraPosition; vec4 _Time; vec4 _ScreenSize;
            vec4 ambientSkyColor; vec4 ambientEquatorColor; vec4 ambientGroundColor;
            vec4 fogColor; float fogMode; float fogDensity; float fogStartDistance; float fogEndDistance;
        };
        layout(std140) uniform Lights {
            vec4 _LightPosition[5]; vec4 _LightColor[5]; float _LightRange[5]; int _LightCount;
        };
        #ifdef LIGHTMAP
        uniform sampler2D _Lightmap; uniform sampler2D _ShadowMask; uniform sampler2D _LightmapDir;
        #endif

        """;

    /// <summary>
    /// An instance takes four vectors, three matrix rows and _LightmapST, so 1024 hold 256
    /// instances and instance 2 starts at 8. A bone of weight zero reads index 0, whatever index
    /// the vertex stores. EngineTurned multiplies by cofactors, which keeps normals upright under
    /// uneven scale; the determinant's sign corrects mirrored matrices.
    /// </summary>
    internal const string Vertex = """
        #define VARYING out
        layout(location = 0) in vec3 inPosition; layout(location = 1) in vec3 inNormal; layout(location = 2) in vec4 inTangent;
        layout(location = 3) in vec4 inColor; layout(location = 4) in vec2 inUV0; layout(location = 5) in vec2 inUV1;
        layout(location = 8) in vec4 inCustom;
        layout(std140) uniform Objects { vec4 _Objects[1024]; };
        mat4 EngineObjectToWorld() {
            int i = gl_InstanceID * 4;
            return transpose(mat4(_Objects[i], _Objects[i + 1], _Objects[i + 2], vec4(0, 0, 0, 1)));
        }
        #define _ObjectToWorld EngineObjectToWorld()
        #define _WorldToObject inverse(EngineObjectToWorld())
        #define _LightmapST _Objects[gl_InstanceID * 4 + 3]
        vec3 EngineTurned(vec3 normal, mat3 m) {
            mat3 areas = mat3(cross(m[1], m[2]), cross(m[2], m[0]), cross(m[0], m[1]));
            vec3 turned = areas * normal;
            return turned * ((dot(m[0], areas[0]) < 0.0 ? -1.0 : 1.0) / max(length(turned), 1e-18));
        }
        #ifdef SKINNED
        layout(location = 6) in vec4 inBones; layout(location = 7) in vec4 inWeights;
        layout(std140) uniform Bones { vec4 _Bones[768]; };
        mat3x4 EngineBones() {
            mat3x4 sum = mat3x4(0);
            for (int i = 0; i < 4; i++) {
                int b = inWeights[i] == 0.0 ? 0 : int(inBones[i]) * 3;
                sum += inWeights[i] * mat3x4(_Bones[b], _Bones[b + 1], _Bones[b + 2]);
            }
            return sum;
        }
        vec3 ObjectPosition() { return vec4(inPosition, 1) * EngineBones(); }
        vec3 ObjectNormal() { return EngineTurned(inNormal, transpose(mat3(EngineBones()))); }
        #else
        vec3 ObjectPosition() { return inPosition; }
        vec3 ObjectNormal() { return inNormal; }
        #endif
        vec3 ToWorldNormal(vec3 n) { return EngineTurned(n, mat3(_ObjectToWorld)); }

        """;

    internal const string Fragment = """
        #define VARYING in
        layout(location = 0) out vec4 fragColor;

        """;
}
