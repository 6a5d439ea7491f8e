/*
 * Turns parsed JSON into animation clips, animator controllers and avatar masks. The shared base
 * parses the bytes and offers lenient readers for optional fields; each loader's Load then takes
 * the parsed root from the asset's content, adds a new object to the asset and fills it. Within a
 * controller layer the states have to be read before the first state and the transitions, because
 * both are looked up by name and kept as positions in the state list.
 */
using System;
using System.Linq;
using System.Text.Json;

namespace Engine;

abstract class AnimationDocumentLoader : IAssetLoader
{
    /// <summary>
    /// The element reads from its document, so the document must stay undisposed for as long as the
    /// content is in use.
    /// </summary>
    public object Decode(byte[] data, string path) => JsonDocument.Parse(data).RootElement;

    public abstract void Load(AssetReader asset);

    /// <summary>
    /// The fallback covers only an absent field; a value that is present but no number throws.
    /// </summary>
    private protected static float Number(JsonElement json, string name, float fallback = 0) =>
        json.TryGetProperty(name, out JsonElement value) ? value.GetSingle() : fallback;
    private protected static string Text(JsonElement json, string name, string fallback = "") =>
        json.TryGetProperty(name, out JsonElement value) ? value.GetString()! : fallback;
    /// <summary>
    /// Only a literal true counts: 1 or "true" gives false and does not throw.
    /// </summary>
    private protected static bool Flag(JsonElement json, string name) =>
        json.TryGetProperty(name, out JsonElement value) && value.ValueKind == JsonValueKind.True;
    /// <summary>
    /// The default enumerator has no elements, so callers can loop over an absent list without a
    /// check.
    /// </summary>
    private protected static JsonElement.ArrayEnumerator List(JsonElement json, string name) =>
        json.TryGetProperty(name, out JsonElement value) ? value.EnumerateArray() : default;

    /// <summary>
    /// Null when the field is absent or no object, and also when what it resolves to is not a T.
    /// </summary>
    private protected static T? Refer<T>(AssetReader asset, JsonElement json, string name) where T : EngineObject =>
        json.TryGetProperty(name, out JsonElement value) && value.ValueKind == JsonValueKind.Object
            ? asset.Resolve(Text(value, "a"), Text(value, "p")) as T : null;
}

/// <summary>{length, wrap, legacy, curves: [{path, type, property, pre, post, keys: [[time, value, in, out]]}], events: [{t, f, i, n, s}]}</summary>
sealed class AnimationClipLoader : AnimationDocumentLoader
{
    public override void Load(AssetReader asset)
    {
        var json = (JsonElement)asset.Content;
        // The length from the file is only a lower bound, as curves and events can raise it later:
        // 2 with a last key at 3 ends as 3, with a last key at 1 it stays 2.
        var clip = new AnimationClip { length = Number(json, "length"), wrapMode = (WrapMode)Number(json, "wrap"), legacy = Flag(json, "legacy") };
        asset.Add(clip);
        foreach (JsonElement curve in List(json, "curves"))
        {
            string type = Text(curve, "type", "Engine.Transform, Engine");
            if (TypeNames.Find(type) is { } found) clip.SetCurve(Text(curve, "path"), found, Text(curve, "property"), ReadCurve(curve));
            else Debug.LogError($"'{asset.Path}' animates '{type}', which no module has; the curve is left out");
        }
        clip.events = [.. List(json, "events").Select(static e => new AnimationEvent
        {
            time = Number(e, "t"), function = Text(e, "f"), intValue = (int)Number(e, "i"), floatValue = Number(e, "n"), text = Text(e, "s"),
        })];
    }

    static AnimationCurve ReadCurve(JsonElement json)
    {
        JsonElement rows = json.GetProperty("keys");
        var keys = new Keyframe[rows.GetArrayLength()];
        for (int i = 0; i < keys.Length; i++)
        {
            JsonElement row = rows[i];
            // Short rows are filled up with zeros: [0.5, 1] is a key at 0.5 with value 1 and 0 for
            // both tangents.
            float At(int index) => row.GetArrayLength() > index ? row[index].GetSingle() : 0;
            keys[i] = new Keyframe(At(0), At(1), At(2), At(3));
        }
        return new AnimationCurve(keys) { preWrapMode = (WrapMode)Number(json, "pre"), postWrapMode = (WrapMode)Number(json, "post") };
    }
}

/// <summary>
/// {parameters: {name: value}, layers: [{name, weight, blend, mask, first, states: [{name, clip, speed, loop}],
/// transitions: [{from, to, at, time, when: [[parameter, sign, value]]}]}]}
/// </summary>
sealed class AnimatorControllerLoader : AnimationDocumentLoader
{
    public override void Load(AssetReader asset)
    {
        var json = (JsonElement)asset.Content;
        var controller = new AnimatorController();
        asset.Add(controller);
        if (json.TryGetProperty("parameters", out JsonElement parameters))
        {
            // Parameters are all kept as floats, so a switch has to be written as 1 or 0; a JSON
            // true would throw.
            foreach (JsonProperty parameter in parameters.EnumerateObject()) controller.Parameters[parameter.Name] = parameter.Value.GetSingle();
        }
        foreach (JsonElement layer in List(json, "layers")) controller.Layers.Add(ReadLayer(asset, layer));
    }

    static AnimatorLayer ReadLayer(AssetReader asset, JsonElement json)
    {
        var layer = new AnimatorLayer
        {
            Name = Text(json, "name"), Weight = Number(json, "weight", 1), IsAdditive = Text(json, "blend") == "additive",
            Mask = Refer<AvatarMask>(asset, json, "mask"),
        };
        foreach (JsonElement state in List(json, "states"))
        {
            var clip = Refer<AnimationClip>(asset, state, "clip");
            layer.States.Add(new AnimatorStateData(Text(state, "name"), clip, Number(state, "speed", 1), Flag(state, "loop")));
        }
        // An absent or unknown name gives -1, which is raised to 0, the first state listed.
        layer.First = Math.Max(0, Find(layer, Text(json, "first")));
        foreach (JsonElement way in List(json, "transitions"))
        {
            int to = Find(layer, Text(way, "to"));
            if (to < 0) throw new BundleException($"'{asset.Path}' has a transition to '{Text(way, "to")}', which is no state of its layer");
            // Null differs from 0 here: without "at" the transition does not wait for the clip at
            // all.
            float? share = way.TryGetProperty("at", out JsonElement at) ? at.GetSingle() : null;
            AnimatorCondition[] conditions = [.. List(way, "when").Select(ReadCondition)];
            // An absent or unknown "from" gives -1, which stands for any state; only an unknown
            // target is refused.
            layer.Transitions.Add(new AnimatorTransition(Find(layer, Text(way, "from")), to, share, Number(way, "time"), conditions));
        }
        return layer;
    }

    /// <summary>
    /// ["speed", "&gt;", 0.5] holds while speed is above 0.5. Only the sign's first character is
    /// kept, and any but '&gt;', '&lt;' and '!' tests for equality.
    /// </summary>
    static AnimatorCondition ReadCondition(JsonElement row) => new(row[0].GetString()!, row[1].GetString()![0], row[2].GetSingle());

    static int Find(AnimatorLayer layer, string state) => layer.Find(Animator.StringToId(state));
}

/// <summary>{paths: [..]}</summary>
sealed class AvatarMaskLoader : AnimationDocumentLoader
{
    public override void Load(AssetReader asset)
    {
        var mask = new AvatarMask();
        asset.Add(mask);
        // An empty path takes in the whole model, whereas a mask without paths takes in nothing.
        foreach (JsonElement path in List((JsonElement)asset.Content, "paths")) mask.AddPath(path.GetString()!);
    }
}
