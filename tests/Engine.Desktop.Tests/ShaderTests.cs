using System.Linq;

namespace Engine.Tests;

public sealed class ShaderTests
{
    public static TheoryData<string> BuiltinNames => [.. BuiltinShaders.Names];

    [Theory]
    [MemberData(nameof(BuiltinNames))]
    public void BuiltinShadersCompileWithAndWithoutTheirKeywords(string name)
    {
        GraphicsContext.Get();
        var shader = Shader.Find(name)!;
        Assert.True(shader.isSupported);
        foreach (var pass in shader.Passes)
        {
            Assert.NotNull(pass.GetVariant(0, RendererFeatures.Skinned | RendererFeatures.Lightmap).Program);
            for (int i = 0; i < pass.Keywords.Count; i++) Assert.NotNull(pass.GetVariant(1ul << i, RendererFeatures.None).Program);
        }
    }
}
