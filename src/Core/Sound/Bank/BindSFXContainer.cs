/*
 * Plays sounds for one object and keeps them in a list until they end. In the normal mode Play
 * starts a sound at once, and Update drops finished ones and moves 3D ones with the owner; as a
 * sequence, Play only queues a name, and Update starts the oldest entry when the one before has
 * ended. Update must therefore be called regularly. SetSequence empties the list when it changes
 * the mode, so entries of the two kinds never mix.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace UniSound;

/// <summary>The sounds of one object. They play together and follow it, or, as a sequence, one after the other.</summary>
public sealed class BindSFXContainer
{
    sealed class SFXInst
    {
        /// <summary>0 while the sound waits for its turn in a sequence.</summary>
        internal int id;
        internal bool is3D;
        internal float delay;
        internal string sfxName = "";
    }

    /// <summary>The newest first.</summary>
    readonly List<SFXInst> _container = [];
    Transform? _owner;
    bool _isSequence;

    public void Bind(Transform? entity) => _owner = entity;

    public bool Play(string? name, bool is3d) =>
        _isSequence ? AddSeqNode(name, 0, is3d) : UniSoundSystem.sharedInstance is { } system && Add(system.PlayByName(name, At(is3d)), is3d, name ?? "");

    public bool PlayById(int id, bool is3d)
    {
        if (UniSoundSystem.sharedInstance is not { } system) return false;
        // A sequence keeps names, not numbers; without a name for the number AddSeqNode refuses.
        return _isSequence ? AddSeqNode(system.GetSFXInfo(id)?.sfxName, 0, is3d) : Add(system.Play(id, At(is3d)), is3d, system.GetSFXInfo(id)?.sfxName ?? "");
    }

    public bool AddSeqNode(string? name, float delay, bool is3d)
    {
        if (!_isSequence || string.IsNullOrEmpty(name)) return false;
        _container.Insert(0, new SFXInst { sfxName = name, delay = delay, is3D = is3d });
        return true;
    }

    public void SetSequence(bool flag)
    {
        if (flag == _isSequence) return;
        StopAll();
        _isSequence = flag;
    }

    public void Update(float dt)
    {
        if (_container.Count == 0 || UniSoundSystem.sharedInstance is not { } system) return;
        if (_isSequence) StepOldest(system, dt);
        else FollowOwner(system);
    }

    public void StopAll()
    {
        foreach (SFXInst sound in _container)
        {
            // Entries with 0 have not started, so there is nothing to stop.
            if (sound.id != 0) UniSoundSystem.sharedInstance?.StopSound(sound.id, true);
        }
        _container.Clear();
    }

    /// <summary>Forgets all sounds. Nobody else would end those that loop: they end now.</summary>
    public void LetGo()
    {
        foreach (SFXInst sound in _container)
        {
            // Other sounds play on to their end but no longer follow the owner.
            if (UniSoundSystem.sharedInstance is { } system && system.FindInstInfo(sound.id) is { m_loop: true }) system.StopSound(sound.id, true);
        }
        _container.Clear();
    }

    /// <summary>A sound that ends by itself may do so; any other rests until the object is seen again.</summary>
    internal void Hide(bool isHidden)
    {
        if (_container.Count == 0 || !UniSoundSystem.HasInitialized(out UniSoundSystem? system)) return;
        foreach (SFXInst sound in _container)
        {
            // Hiding concerns looping sounds only; showing again is passed on for every sound,
            // whether or not it was hidden.
            if (!isHidden || system!.IsLooping(sound.id)) system!.Hide(sound.id, isHidden);
        }
    }

    /// <summary>Whether no sound of that name plays or waits for its turn.</summary>
    public bool IsFinished(string? name) => UniSoundSystem.sharedInstance is not { } system || !_container.Exists(sound =>
        sound.sfxName.Equals(name, StringComparison.OrdinalIgnoreCase) && (sound.id == 0 || !system.IsSoundFinished(sound.id)));

    PlaySettings At(bool is3d) => new() { position = is3d && _owner != null ? _owner.position : null };

    bool Add(int id, bool is3d, string name)
    {
        // 0 means that no sound was started, and as an entry it would look like one that waits.
        if (id == 0) return false;
        _container.Insert(0, new SFXInst { id = id, is3D = is3d, sfxName = name });
        return true;
    }

    void StepOldest(UniSoundSystem system, float dt)
    {
        SFXInst oldest = _container[^1];
        // Only the oldest entry counts down. With 0.5 and steps of 0.2 it starts in the third
        // call, at -0.1.
        if (oldest.delay > 0 && (oldest.delay -= dt) > 0) return;
        if (oldest.id == 0)
        {
            oldest.id = system.PlayByName(oldest.sfxName, null);
            // A sound that can't start is removed below, so it doesn't block those behind it.
            if (oldest.id != 0) return;
        }
        else if (!system.IsSoundFinished(oldest.id))
        {
            return;
        }
        _container.RemoveAt(_container.Count - 1);
    }

    void FollowOwner(UniSoundSystem system)
    {
        // Backwards, so that removing an entry doesn't shift those still to be visited.
        for (int i = _container.Count - 1; i >= 0; i--)
        {
            SFXInst sound = _container[i];
            if (system.IsSoundFinished(sound.id)) _container.RemoveAt(i);
            else if (sound.is3D && _owner != null) system.UpdateSFXInstancePos(sound.id, _owner.position.x, _owner.position.y, _owner.position.z);
        }
    }
}
