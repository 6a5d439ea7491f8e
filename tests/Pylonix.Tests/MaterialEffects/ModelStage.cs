/*
 * Sets up a game object with one renderer, a materials cache and an effect state machine, so that
 * a test can drive material effects and look at the outcome. The constructor gets the process-wide
 * host first and then builds the model; a test passes time with Step and reads Shown, Color and
 * State. Dispose destroys the model and Shared, while the host and the shaders stay for the next
 * stage.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Gfx.MatFX;
using Morvek.Pylonix.Gfx;
using Morvek.Pylonix.Gfx.MatFX;

namespace Morvek.Pylonix.Tests.MaterialEffects;

/// <summary>A model of one renderer, and a family of effect shaders.</summary>
sealed class ModelStage : IDisposable
{
    static readonly List<Shader> s_family = [.. Array.ConvertAll(
        ["Test/Models/Plain", "Hidden/Test/Models/Plain_fade", "Hidden/Test/Models/xray^Plain", "Hidden/Test/Models/xray^Plain_fade", "Test/Lone"],
        MakeShader)];

    internal ModelStage(params Material[] materials)
    {
        Host = TestHost.Get();
        MaterialsCache.InstallHook();
        Shared = MakeMaterial();
        Model = new GameObject("model");
        Renderer = Model.AddComponent<MeshRenderer>()!;
        // Without arguments the renderer shows Shared; otherwise Shared is made but not assigned,
        // and the caller's materials remain the caller's to destroy.
        Renderer.sharedMaterials = materials.Length > 0 ? materials : [Shared];
        Cache = Model.AddComponent<MaterialsCache>()!;
        Machine = Model.AddComponent<MaterialFSMProxy>()!.fsm;
    }

    internal HeadlessHost Host { get; }
    internal GameObject Model { get; }
    internal MeshRenderer Renderer { get; }
    internal MaterialsCache Cache { get; }
    internal BaseMaterialFSM Machine { get; }
    internal Material Shared { get; }

    internal Material Shown => Renderer.sharedMaterial!;
    internal Color Color => Shown.GetColor("_Color");
    internal StateId State => (StateId)Machine.GetCurrentState()!.GetId();

    internal static Material MakeMaterial()
    {
        var material = new Material(s_family[0]) { renderQueue = 2020 };
        // Differs from the shader's default of 1 1 1 1, so a lost color shows.
        material.SetColor("_Color", new Color(0.8f, 0.6f, 0.4f, 1));
        return material;
    }

    internal void Step(int count, double seconds)
    {
        for (int i = 0; i < count; i++) Host.Step(seconds);
    }

    public void Dispose()
    {
        EngineObject.DestroyImmediate(Model);
        EngineObject.DestroyImmediate(Shared);
    }

    /// <summary>
    /// The doubled dollar sign makes only the doubled braces a hole, so the single braces of the
    /// shader code stay text.
    /// </summary>
    static Shader MakeShader(string name) => new(ShaderParser.Parse($$"""
        @shader {{name}}
        @property _Color color 1 1 1 1
        @property _Mode float 0
        @property _Status float 0
        @property _Main_FX float 0
        @property _Addon_FX float 0
        @property _DissolveTimeline float 0
        @property _FluxayMaskTex texture white
        @pass
        @vertex
        void main() { gl_Position = vec4(0); }
        @fragment
        void main() { fragColor = _Color; }
        """, "model.shader", static _ => null));
}
