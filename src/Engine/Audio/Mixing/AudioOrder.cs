namespace Engine;

/// <summary>What the mixer is to do with a voice from now on.</summary>
/// <param name="Samples">Null: fade out, then leave the voice.</param>
/// <param name="Time">Where to begin, in seconds, when <paramref name="Start"/> is new.</param>
/// <param name="Pitch">Speed against the clip's own.</param>
readonly record struct AudioOrder(AudioSamples? Samples, double Time, float Pitch, bool Loop, float Left, float Right, int Start = 0);
