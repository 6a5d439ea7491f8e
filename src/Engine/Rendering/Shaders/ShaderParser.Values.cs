/*
 * Turns the words of property and state lines into entries of the shader source and of the current
 * pass. ReadProperty picks the kind and leaves numbers to Number; ReadState picks the state and
 * leaves its word to Set. Words that cannot be read end as errors in the source: ReadProperty
 * records them itself, while ReadState returns false so that ReadDirective does.
 */
using System;
using System.Globalization;

namespace Engine;

sealed partial class ShaderParser
{
    void ReadProperty(ReadOnlySpan<string> words)
    {
        if (words.Length < 2)
        {
            Fail("a property needs a name and a kind");
            return;
        }
        string kind = words[1];
        var values = words[2..];
        // For a range only the third value is used, as the default: "0 1 0.5" gives 0.5 and "0 1"
        // gives zero. A cube is a Texture with its own flag, and a texture without a value starts
        // as white.
        ShaderPropertySource? property = kind switch
        {
            "color" => Number(words[0], ShaderPropertyKind.Color, values, 4),
            "vector" => Number(words[0], ShaderPropertyKind.Vector, values, 4),
            "float" => Number(words[0], ShaderPropertyKind.Float, values, 1),
            "range" when values.Length is 2 or 3 => Number(words[0], ShaderPropertyKind.Range, values[2..], 1),
            "texture" or "cube" => new(words[0], ShaderPropertyKind.Texture, default, values.Length > 0 ? values[0] : "white", kind == "cube"),
            _ => null,
        };
        if (property == null) Fail($"the property {words[0]} has no kind or value that can be read");
        else _source.Properties.Add(property);
    }

    /// <summary>No values mean zero; fewer than wanted leave the rest zero.</summary>
    static ShaderPropertySource? Number(string name, ShaderPropertyKind kind, ReadOnlySpan<string> values, int most)
    {
        // "1 0.5" for a colour gives (1, 0.5, 0, 0); a fifth value makes the whole property
        // unreadable.
        Vector4 value = default;
        if (values.Length > most) return null;
        for (int i = 0; i < values.Length; i++)
        {
            // The invariant culture reads "0.5" alike on systems that write a decimal comma.
            if (!float.TryParse(values[i], NumberStyles.Float, CultureInfo.InvariantCulture, out float number)) return null;
            value[i] = number;
        }
        return new ShaderPropertySource(name, kind, value, "", false);
    }

    bool ReadState(string directive, ReadOnlySpan<string> words)
    {
        // Set writes to _pass without a check of its own and relies on this one.
        if (_pass == null || words.Length == 0) return false;
        switch (directive)
        {
            case "@blend": return words.Length == 2 && Set<BlendFactor>(PassState.SourceBlend, words[0]) && Set<BlendFactor>(PassState.TargetBlend, words[1]);
            case "@ztest": return Set<CompareFunction>(PassState.DepthTest, words[0]);
            case "@cull": return Set<CullMode>(PassState.Cull, words[0]);
            case "@zwrite": return Set<Switch>(PassState.DepthWrite, words[0]);
            case "@depthclamp": return Set<Switch>(PassState.DepthClamp, words[0]);
            // Enum.TryParse also takes numbers that the enum does not name, so a mask of 15 passes
            // through Switch and is stored as 15.
            case "@colormask": return Set<Switch>(PassState.ColorMask, words[0]);
            default: return false;
        }
    }

    bool Set<T>(PassState state, string word) where T : struct, Enum
    {
        // A leading underscore marks a property, kept by its id with Number 0. Other words are
        // enum names, in upper or lower case, or numbers.
        if (word.StartsWith('_')) _pass!.States[(int)state] = new StateValue(0, ShaderNames.ToId(word));
        else if (Enum.TryParse(word, true, out T value)) _pass!.States[(int)state] = new StateValue(Convert.ToInt32(value, CultureInfo.InvariantCulture));
        else return false;
        return true;
    }

    enum Switch { Off = 0, On = 1 }
}
