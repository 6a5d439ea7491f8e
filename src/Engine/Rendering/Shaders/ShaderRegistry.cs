using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Finds loaded shaders by name. It does not keep them alive; the newest of several with one name counts.</summary>
static class ShaderRegistry
{
    static readonly Dictionary<string, List<WeakReference<Shader>>> s_byName = [];

    internal static void Add(Shader shader)
    {
        if (!s_byName.TryGetValue(shader.name, out var list)) s_byName[shader.name] = list = [];
        list.RemoveAll(reference => !reference.TryGetTarget(out var old) || old.IsDestroyed);
        list.Add(new WeakReference<Shader>(shader));
    }

    internal static Shader? Find(string name)
    {
        if (!s_byName.TryGetValue(name, out var list)) return BuiltinShaders.Load(name);
        for (int i = list.Count - 1; i >= 0; i--)
            if (list[i].TryGetTarget(out var shader) && !shader.IsDestroyed) return shader;
        return BuiltinShaders.Load(name);
    }
}
