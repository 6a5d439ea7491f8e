namespace Engine;

/// <summary>Stands in for shaders that are missing or do not compile, in a colour that nobody overlooks.</summary>
static class ErrorShader
{
    internal const string Name = "Hidden/InternalErrorShader";

    const string Source = """
        @shader Hidden/InternalErrorShader
        @pass
        @cull Off
        @vertex
        void main() { gl_Position = _ViewProjection * _ObjectToWorld * vec4(ObjectPosition(), 1); }
        @fragment
        void main() { fragColor = vec4(1, 0, 1, 1); }
        """;

    static Shader? s_shader;

    internal static Shader Get()
    {
        if (s_shader == null) s_shader = new Shader(ShaderParser.Parse(Source, Name, _ => null)) { hideFlags = HideFlags.DontUnloadUnusedAsset };
        return s_shader;
    }
}
