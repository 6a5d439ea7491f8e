using System.Collections.Generic;

namespace UniSound;

partial class UniSoundSystemCore
{
    /// <summary>What sounded at some moment, to be brought back later.</summary>
    public sealed class SystemStateBlock
    {
        public SystemStateType mask;
        public List<ChannelState>? channelStates;
        public List<SoundFXInstance>? sfxInstances;
        public readonly SFXVolumeFader?[] volumeConfig = new SFXVolumeFader?[(int)SoundType.Num];
        public byte[]? userBuffer;
        public uint userBufferSizeInByte;

        /// <summary>Whether the state is about sounds of that kind.</summary>
        internal bool Holds(SoundType type) => ((SystemStateType)ConstDefine.SoundTypeToMask(type) & mask) != 0;
    }
}
