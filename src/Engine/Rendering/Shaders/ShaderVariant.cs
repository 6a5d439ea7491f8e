/*
 * Compiles one keyword set of a pass and feeds the resulting program its uniforms. The constructor
 * builds the code, creates the program and resolves where each uniform gets its value. Fill then
 * runs for a draw: it binds textures through TextureOf, and sends numbers through FillNumbers only
 * if the global values or the material's own have changed since the last call. Release gives the
 * device program back.
 */
using System;

namespace Engine;

/// <summary>A pass compiled for one set of keywords.</summary>
sealed class ShaderVariant
{
    internal readonly ShaderPass Pass;
    /// <summary>The pass's own keywords that are on, with a blank between them.</summary>
    internal readonly string Keywords;
    /// <summary>Null when it does not compile.</summary>
    internal readonly DeviceProgram? Program;
    /// <summary>
    /// Stays empty when compiling fails, so Fill then has nothing to send.
    /// </summary>
    internal readonly UniformSource[] Uniforms = [];

    readonly DeviceMemory? _memory;
    /// <summary>Versions of the values with which the program's own uniforms were last filled.</summary>
    int _globalVersion, _ownerVersion;
    /// <summary>
    /// The material whose own values were sent last, or null if only global and initial values
    /// were.
    /// </summary>
    Material? _owner;

    static readonly int s_mainTexture = Shader.PropertyToID("_MainTex");

    internal ShaderVariant(ShaderPass pass, ulong mask, RendererFeatures features)
    {
        (Pass, Keywords) = (pass, ShaderCode.NamesOf(pass.Source, mask));
        var (vertex, fragment) = ShaderCode.Build(pass.Shader.Layout, pass.Source, mask, features);
        Program = Graphics.Device.CreateProgram(vertex, fragment, out string messages);
        // ShaderPass keeps the failed variant too, so the message is logged once per key until the
        // pass is released.
        if (Program == null)
        {
            string reason = ShaderCode.WithFiles(messages, pass.Shader.Files);
            Debug.LogError($"Shader '{pass.Shader.name}' does not compile with keywords [{Keywords}]; it is drawn in the error colour.\n{reason}");
            return;
        }
        _memory = new DeviceMemory(DeviceObject.Program, Program.Id);
        Uniforms = Array.ConvertAll(Program.Uniforms, uniform => new UniformSource(pass.Shader.Layout, uniform));
    }

    internal void Release() => _memory?.Dispose();

    /// <summary>
    /// Gives the program the values of its own uniforms: textures for every draw, numbers only when they may have changed,
    /// as the program remembers them.
    /// </summary>
    internal void Fill(IGraphicsDevice device, in DrawItem item)
    {
        // Materials without other values count as one owner, null, so changing between them sends
        // no numbers again.
        var owner = item.Material.HasOthers ? item.Material : null;
        int ownerVersion = owner is null ? 0 : owner.Version;
        // Drawing twice with the same owner at version 3 and unchanged globals sends numbers the
        // first time only.
        bool stale = _globalVersion != GlobalValues.Version || !ReferenceEquals(_owner, owner) || _ownerVersion != ownerVersion;
        foreach (ref readonly var source in Uniforms.AsSpan())
        {
            if (source.Uniform.Type == UniformType.Texture) device.SetTexture(source.Uniform.Location, TextureOf(source, item));
            else if (stale) FillNumbers(device, source, owner);
        }
        (_globalVersion, _owner, _ownerVersion) = (GlobalValues.Version, owner, ownerVersion);
    }

    /// <summary>
    /// The material's own value wins, then the global one, then the program's initial value, which
    /// also clears what an earlier owner left behind.
    /// </summary>
    static void FillNumbers(IGraphicsDevice device, in UniformSource source, Material? owner)
    {
        Span<float> own = stackalloc float[16];
        if (owner is not null && owner.TryGetOwn(source.Id, source.Uniform.Type, own, out int count, out _)) device.SetUniform(source.Uniform, own[..count]);
        else device.SetUniform(source.Uniform, GlobalValues.Find(source.Id) is { } value ? value.Floats : source.Uniform.Initial);
    }

    static int TextureOf(in UniformSource source, in DrawItem item)
    {
        switch (source.Origin)
        {
            case UniformOrigin.Property:
                // The item's texture takes over only the slot whose property is _MainTex; other
                // slots still read the material.
                bool replaced = item.MainTexture != null && item.Shader.Layout.Slots[source.Id].Id == s_mainTexture;
                return replaced ? IdOf(item.MainTexture) : item.Material.TextureAt(source.Id);
            case UniformOrigin.Lightmap: return IdOf(LightmapSettings.Find(item.Lightmap)?.color);
            case UniformOrigin.ShadowMask: return IdOf(LightmapSettings.Find(item.Lightmap)?.shadowMask);
            case UniformOrigin.LightmapDirection: return IdOf(LightmapSettings.Find(item.Lightmap)?.direction);
            default:
                if (item.Material.HasOthers && item.Material.TryGetOwn(source.Id, UniformType.Texture, default, out _, out var own)) return IdOf(own);
                return IdOf(GlobalValues.Find(source.Id)?.Texture);
        }
    }

    /// <summary>
    /// A null texture or a device id of 0 falls back to the white texture's id.
    /// </summary>
    static int IdOf(Texture? texture) => texture != null && texture.DeviceId is var id and not 0 ? id : Texture2D.white.DeviceId;
}
