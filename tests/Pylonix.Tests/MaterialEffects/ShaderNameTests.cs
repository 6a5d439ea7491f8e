/*
 * Builds a shader's full name from its parts, then parses a shader of that name and expects the
 * same parts back. A material with that shader then shows which states the name can give and which
 * come from its _Status property.
 */
using Engine;
using Morvek.Gfx.MatFX;
using Morvek.Pylonix.Gfx.MatFX;

namespace Morvek.Pylonix.Tests.MaterialEffects;

public class ShaderNameTests
{
    [Theory]
    [InlineData("Hidden/A/B/xray^skinning#Cloth_fade", StateId.FadeOut, "A/B", "xray", "skinning", "Cloth")]
    [InlineData("Hidden/A/skinning#Cloth", StateId.Normal, "A", "", "skinning", "Cloth")]
    [InlineData("A/B/Cloth", StateId.Dissolving, "A/B", "", "", "Cloth")]
    [InlineData("", StateId.None, "", "", "", "")]
    public void A_name_is_made_of_its_parts_and_read_back(string name, StateId state, string path, string group, string technique, string mode)
    {
        TestHost.Get();
        Assert.Equal(name, ShaderUsageInfo.MakeFullName(path, mode, state, group, technique));
        // The empty row needs some name to parse; Lone has no slash and is expected to give four
        // empty parts.
        string source = $"@shader {(name.Length > 0 ? name : "Lone")}\n@pass\n@vertex\nvoid main() {{ gl_Position = vec4(0); }}\n"
            + "@fragment\nvoid main() { fragColor = vec4(1); }";
        var shader = new Shader(ShaderParser.Parse(source, "name.shader", static _ => null));
        ShaderUsageInfo usage = ShaderUsageInfo.Get(shader);
        Assert.Equal((path, group, technique, mode), (usage.path, usage.group, usage.technique, usage.mode));
        var material = new Material(shader);
        Assert.True(ShaderFactory._ChangeShaderState(material, "fadeout", testOnly: true) == (mode.Length > 0 && state == StateId.FadeOut));
        // A/B/Cloth holds no trace of Dissolving, so the state must be set before it is read back.
        material.SetInt(ShaderFactory._Status, (int)state);
        Assert.Equal((path, state), (ShaderFactory.GetUsageInfo(material).path, ShaderFactory.GetUsageInfo(material).state));
        Assert.Equal(state, ShaderFactory.StringToStateId(ShaderFactory.ShaderStateIdToName(state).ToLowerInvariant()));
        // Asking with None finds the shader itself for the Cloth names without _fade; the fade row
        // and the row without a mode must not match.
        Assert.Equal(mode.Length > 0 && state != StateId.FadeOut, usage.FindSibling(group, technique, StateId.None) == shader);
    }
}
