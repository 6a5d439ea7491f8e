/*
 * Tests that a component marked InstalledOnly is created, and can be referred to, only from a
 * bundle opened as installed. One bundle, which is installed, holds Tool with such a component and
 * Lamp with an ordinary one. A second bundle, installed or not depending on the row, names the
 * component itself and refers to both templates.
 */
using System.Linq;
using System.Text;

namespace Engine.Tests;

/// <summary>Bundles come over lines that others can write to. Which one was installed, only its opening tells.</summary>
public sealed class InstalledOnlyTests
{
    const string Tool = "Assets/Tool.prefab", Lamp = "Assets/Lamp.prefab", Thief = "Assets/Thief.prefab";

    [InstalledOnly]
    class Tools : Behaviour;
    /// <summary>
    /// The attribute stands on the base class only, so the check must also cover classes derived
    /// from it.
    /// </summary>
    sealed class Hammer : Tools;

    sealed class Hand : Behaviour
    {
        public EngineObject? Tool, Lamp;
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_the_installed_bundle_gets_at_components_that_are_kept_for_it(bool isInstalled)
    {
        TestHost.Get();
        string log = "";
        void Listen(string message, string stack, LogType type) => log += message;
        AssetBundle installed = Open(true, (Tool, One<Hammer>()), (Lamp, One<Light>()));
        AssetBundle other = Open(isInstalled, (Thief, $$"""
            {"objects": [{"name": "Thief", "components": [
              {"type": "{{TypeNames.Of(typeof(Hammer))}}"},
              {"type": "{{TypeNames.Of(typeof(Hand))}}", "f": {"Tool": {"a": "{{Tool}}"}, "Lamp": {"a": "{{Lamp}}"} } }]}]}
            """));
        // Listening only while Thief is loaded keeps other messages out of the log.
        Application.logMessageReceived += Listen;
        var thief = other.LoadAsset<GameObject>(Thief)!;
        Application.logMessageReceived -= Listen;

        Hand hand = thief.GetComponent<Hand>()!;
        // Lamp has nothing that is kept back, so that reference resolves in both rows. This shows
        // that the single reference is refused and not the whole bundle.
        Assert.Equal((isInstalled, isInstalled, true), (thief.GetComponent<Hammer>() != null, hand.Tool != null, hand.Lamp != null));
        Assert.Equal(!isInstalled, log.Contains($"{Thief} names the component '{TypeNames.Of(typeof(Hammer))}', which only"));
        Assert.Equal(!isInstalled, log.Contains("can refer to Tool"));
        other.Unload(true);
        installed.Unload(true);
    }

    static string One<T>() => $$"""{"objects": [{"name": "Tool", "components": [{"type": "{{TypeNames.Of(typeof(T))}}"}]}]}""";

    static AssetBundle Open(bool isInstalled, params (string Path, string Json)[] templates)
    {
        var writer = new BundleWriter();
        foreach (var (path, json) in templates)
            writer.Add(new BundleEntry(path, nameof(GameObject), path) { References = [.. new[] { Tool, Lamp }.Except([path])] }, Encoding.UTF8.GetBytes(json));
        return new AssetBundle(new BundleContents(BundleFile.Open(new BundleMemoryData(writer.ToArray())), "sample", isInstalled));
    }
}
