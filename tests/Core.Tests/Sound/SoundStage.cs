using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using UniSound;

namespace Morvek.Tests.Sound;

/// <summary>
/// The sound system, stepped by hand, with clips that tests make. There is one for the whole run: once closed it never comes back.
/// </summary>
sealed class SoundStage : IDisposable
{
    static readonly AudioClip s_silence = Clip("silence", 0.05f);

    readonly Dictionary<string, AudioClip> _files = [];
    readonly ResourcesApi _resources = Resources.overrideApi;
    readonly List<Action> _waiting = [];
    readonly List<HandleRef<AssetObject>> _records = [];

    internal SoundStage()
    {
        TestHost.Get();
        Resources.overrideApi = new Silence();
        System = UniSoundSystem.sharedInstance!;
        System.enabled = false;
        UniSoundBuffer._loader = Load;
        foreach (var (type, volume) in new[] { (SoundType.Music, 0.55f), (SoundType.Ambient, 0.5f), (SoundType.Normal, 0.7f), (SoundType.Speech, 1f) })
            System.SetGlobalVolume(type, volume);
        Bank.Uninitialize();
        Bank.Initialize(System.core);
    }

    internal UniSoundSystem System { get; }

    internal GESoundFXBank Bank => System.core.GetSFXBank()!;

    /// <summary>Clips arrive only with <see cref="FinishLoading"/>.</summary>
    internal bool IsSlow { get; set; }

    /// <summary>The clips that are in memory.</summary>
    internal int LoadedCount => _records.Count(static record => !record.IsNull());

    internal AudioClip Add(string path, float seconds) => _files[path] = Clip(path, seconds);

    /// <summary>The file cannot be loaded until it is added again.</summary>
    internal void Lose(string path) => _files.Remove(path);

    /// <summary>A definition with a sample for each of the files.</summary>
    internal int Define(string name, SoundType type, params (string Path, float Seconds)[] files)
    {
        var samples = files.Select(file =>
        {
            Add(file.Path, file.Seconds);
            var buffer = new UniSoundBuffer(UniSoundBuffer.GetSourceTypeFromName(file.Path));
            buffer.Load(file.Path, null, true);
            return new UniSoundFX.SampleInfo { buffer = buffer, file = file.Path, volume = 0.8f };
        });
        Bank.AddSoundFX(new UniSoundFX { sfxName = name, soundType = type, samples = [.. samples], sampleNum = files.Length }, true);
        if (!IsSlow) System.PreloadSFX(name, false, out _);
        return System.GetSFXID(name);
    }

    internal void FinishLoading()
    {
        foreach (Action finish in _waiting.ToArray()) finish();
        _waiting.Clear();
    }

    /// <summary>Whoever waits for a clip hears nothing of it.</summary>
    internal void ForgetLoads() => _waiting.Clear();

    internal void Step(float seconds)
    {
        TestHost.Get().Step(seconds);
        System.ManualUpdate(seconds);
    }

    public void Dispose()
    {
        System.StopAll(false, null, 0);
        System.ManualUpdate(0);
        UniSoundBuffer.ClearCacheAll();
        Resources.overrideApi = _resources;
    }

    static AudioClip Clip(string name, float seconds) => AudioClip.Create(name, Enumerable.Repeat(0.5f, (int)(seconds * 8000)).ToArray(), 1, 8000);

    HandleRef<AssetObject> Load(
        string path, SoundSourceType type, ref bool isPlaceholder, out HandleRef<AssetObject> lipSyncData,
        Action<HandleRef<AssetObject>, HandleRef<AssetObject>> asyncCallback)
    {
        lipSyncData = default;
        if (isPlaceholder && IsSlow)
        {
            _waiting.Add(() => asyncCallback(Record(_files.GetValueOrDefault(path)), default));
            return Record(s_silence);
        }
        isPlaceholder = false;
        return Record(_files.GetValueOrDefault(path));

        HandleRef<AssetObject> Record(AudioClip? clip)
        {
            HandleRef<AssetObject> record = AssetObject.New(clip, path, typeof(AudioClip), AssetLoadFlag.None);
            _records.Add(record);
            return record;
        }
    }

    sealed class Silence : ResourcesApi
    {
        public override EngineObject? Load(string path, Type type) =>
            type != typeof(AudioClip) ? base.Load(path, type) : path.Contains("gone") ? null : s_silence;

        // Records give their clips back when they go; those of a test stay whole.
        public override void UnloadAsset(EngineObject? asset) { }
    }
}
