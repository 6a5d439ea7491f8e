using System.Collections.Generic;
using System.Text;

namespace Engine;

/// <summary>Where one property lies in the material's block of uniforms, in floats; for a texture, its scale and offset.</summary>
readonly record struct PropertySlot(int Id, ShaderPropertyKind Kind, int Offset, Vector4 Default, string DefaultTexture, bool IsCube)
{
    /// <summary>A texture's size follows its scale and offset.</summary>
    internal int TexelSize => Offset + 4;
}

/// <summary>Lays the properties of a shader out in one block, vectors first so that nothing needs padding.</summary>
sealed class PropertyLayout
{
    internal readonly PropertySlot[] Slots;
    internal readonly string Declaration;
    /// <summary>Length of the block in floats.</summary>
    internal readonly int Length;
    readonly Dictionary<int, int> _indices = [];

    internal PropertyLayout(List<ShaderPropertySource> properties)
    {
        Slots = new PropertySlot[properties.Count];
        StringBuilder block = new(), samplers = new();
        for (int pass = 0; pass < 2; pass++)
            for (int i = 0; i < properties.Count; i++)
            {
                var property = properties[i];
                bool isNumber = property.Kind is ShaderPropertyKind.Float or ShaderPropertyKind.Range;
                if (isNumber != (pass == 1)) continue;
                int id = ShaderNames.ToId(property.Name);
                Slots[i] = new PropertySlot(id, property.Kind, Length, property.Default, property.DefaultTexture, property.IsCube);
                _indices.TryAdd(id, i);
                Length += isNumber ? 1 : property.Kind == ShaderPropertyKind.Texture ? 8 : 4;
                if (property.Kind == ShaderPropertyKind.Texture)
                {
                    block.Append($"vec4 {property.Name}_ST; vec4 {property.Name}_TexelSize; ");
                    samplers.Append($"uniform {(property.IsCube ? "samplerCube" : "sampler2D")} {property.Name};\n");
                }
                else block.Append(isNumber ? "float " : "vec4 ").Append(property.Name).Append("; ");
            }
        Length = (Length + 3) & ~3;
        Declaration = (Length == 0 ? "" : $"layout(std140) uniform Material {{ {block}}};\n") + samplers;
    }

    internal int IndexOf(int id) => _indices.TryGetValue(id, out int index) ? index : -1;
}
