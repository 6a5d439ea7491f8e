namespace Engine;

enum UniformOrigin { Global, Property, Lightmap, ShadowMask, LightmapDirection }

/// <summary>Where a program's own uniform gets its value.</summary>
readonly struct UniformSource
{
    internal readonly ProgramUniform Uniform;
    internal readonly UniformOrigin Origin;
    /// <summary>The id of the property; for a texture of the material, its index in the layout.</summary>
    internal readonly int Id;

    internal UniformSource(PropertyLayout layout, ProgramUniform uniform)
    {
        Uniform = uniform;
        Id = ShaderNames.ToId(uniform.Name);
        Origin = uniform.Name switch
        {
            "_Lightmap" => UniformOrigin.Lightmap,
            "_ShadowMask" => UniformOrigin.ShadowMask,
            "_LightmapDir" => UniformOrigin.LightmapDirection,
            _ => UniformOrigin.Global,
        };
        int slot = layout.IndexOf(Id);
        if (slot < 0) return;
        (Origin, Id) = (UniformOrigin.Property, slot);
    }
}
