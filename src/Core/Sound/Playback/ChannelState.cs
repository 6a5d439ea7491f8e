namespace UniSound;

/// <summary>What a channel was doing when the sound was captured.</summary>
public sealed class ChannelState
{
    public int channelIndex = -1;
    public int channelUsedGUID;
    public SoundPlayType playType;
    public float volume;
    public int priority;
    public float pan;
    public float time;
    public float pitch;
    public bool isPause;
    public ChannelPropertyChangeFlag commitFlag;
    public PlaySettings playSettings;
}
