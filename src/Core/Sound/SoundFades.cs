using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace UniSound;

/// <summary>Fades out single sound effects and ends them. When too many fade at a time, further ones end at once.</summary>
sealed class SoundFades(UniSoundSystem system, RoutineRunner routines)
{
    const int MaxFadeSfxCount = 8;
    const float SfxFadeOutTimeMin = 0.1f, SfxFadeOutTimeMax = 3;

    readonly FadeSfxSlot[] _slots = CreateSlots();

    internal void Fade(SoundFXInstance item, float period)
    {
        period = Math.Clamp(period, SfxFadeOutTimeMin, SfxFadeOutTimeMax);
        FadeSfxSlot? free = null;
        foreach (FadeSfxSlot slot in _slots)
        {
            if (slot.coro == null)
            {
                free ??= slot;
            }
            else if (slot.rid == item.m_instId)
            {
                slot.period = Math.Min(slot.period, period);
                return;
            }
        }
        if (free == null)
        {
            ULogFile.Shared.instance.LogError("No enough FadeSFXSlot.");
            system.StopSound(item.m_instId, true);
            return;
        }
        (free.rid, free.period, free.latest) = (item.m_instId, period, system.core.latestPlacement);
        for (int i = 0; i < item.m_channelNum; i++) free.originVolumes[i] = item.ChannelAt(i)?.GetVolume() ?? 0;
        free.coro = routines.Run(Run(free), RoutineSegment.LateUpdate);
    }

    /// <summary>Ends all fades; the sounds keep their present volume.</summary>
    internal void Clear()
    {
        foreach (FadeSfxSlot slot in _slots)
        {
            if (slot.coro != null) routines.Kill(slot.coro);
            (slot.rid, slot.coro) = (0, null);
        }
    }

    /// <summary>The fade waits while its sound is paused.</summary>
    IEnumerator<float> Run(FadeSfxSlot slot)
    {
        while (slot.period > 0 && Find(slot) is { } item)
        {
            if (!system.core.IsPause(item))
            {
                // Only the last second is heard as a fade.
                float share = Math.Min(slot.period, 1);
                slot.period -= Math.Clamp(system.deltaTime, 0.01f, 0.1f);
                for (int i = 0; i < item.m_channelNum; i++) item.ChannelAt(i)?.SetVolume(share * slot.originVolumes[i]);
            }
            yield return 0;
        }
        if (Find(slot) != null) system.StopSound(slot.rid, true);
        (slot.rid, slot.period, slot.coro) = (0, 0, null);
    }

    /// <summary>The sound that fades. One that ends may hand its id on: the next sound has nothing to do with the fade.</summary>
    SoundFXInstance? Find(FadeSfxSlot slot) => system.FindInstInfo(slot.rid) is { } item && item.m_channelUsedGUID[0] <= slot.latest ? item : null;

    static FadeSfxSlot[] CreateSlots()
    {
        var slots = new FadeSfxSlot[MaxFadeSfxCount];
        for (int i = 0; i < slots.Length; i++) slots[i] = new FadeSfxSlot();
        return slots;
    }

    sealed class FadeSfxSlot
    {
        internal int rid;
        /// <summary>The latest placement of a clip when the fade began.</summary>
        internal int latest;
        /// <summary>Seconds that are left.</summary>
        internal float period;
        internal readonly float[] originVolumes = new float[SoundFXInstance.MostChannels];
        internal IEnumerator<float>? coro;
    }
}
