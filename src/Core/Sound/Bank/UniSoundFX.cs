using System.Linq;

namespace UniSound;

/// <summary>A sound effect as the game's designers define it: up to ten samples, of which one is drawn for each play, or all sound at once.</summary>
public sealed class UniSoundFX
{
    public const int SFXSampleMaxNum = SoundRules.MostSamples;

    public bool is3D;
    public SoundMixType mixType;
    public SoundType soundType = SoundType.Normal;
    /// <summary>The sample of the next play.</summary>
    public int nextChoose;
    public int sampleNum;
    public float maxDist, minDist;
    public string sfxName = "";
    public SampleInfo[] samples = [];
    /// <summary>Whether all definitions are read anew, and this is a former one.</summary>
    internal bool isOutdated;

    public bool IsLoop()
    {
        foreach (SampleInfo sample in samples)
        {
            if (sample.playType == SoundPlayType.Loop) return true;
        }
        return false;
    }

    public float GetLength() => samples.Where(static sample => sample.buffer != null).Select(static sample => sample.length).DefaultIfEmpty().Max();

    /// <summary>Draws the next sample by weight, and never the same twice in a row when there is another one.</summary>
    public void GenNextSampleRandom()
    {
        if (sampleNum <= 1)
        {
            nextChoose = 0;
            return;
        }
        int total = 0;
        for (int i = 0; i < sampleNum; i++) total += i == nextChoose ? 0 : samples[i].probability;
        if (total <= 0) return;
        int drawn = Engine.Random.Range(0, total);
        for (int i = 0; i < sampleNum; i++)
        {
            if (i == nextChoose || (drawn -= samples[i].probability) >= 0) continue;
            nextChoose = i;
            return;
        }
    }

    public sealed class SampleInfo
    {
        public UniSoundBuffer? buffer;
        public string? file;
        public float volume = 1;
        public float pan;
        public float length = 1;
        public int priority = 128;
        public SoundPlayType playType;
        /// <summary>The weight of the sample in a draw.</summary>
        public int probability = 100;

        /// <summary>For a load or a play: sounds that name the same file use one buffer, else each would take the other's clip out of the cache.</summary>
        internal UniSoundBuffer? ShareBuffer() => buffer = buffer?.Shared;
    }
}
