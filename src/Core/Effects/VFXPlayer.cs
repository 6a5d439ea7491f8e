using Morvek.Base;

namespace Morvek.Core;

/// <summary>Plays effects on its object, and ends them with it. It costs nothing while none plays.</summary>
public sealed class VFXPlayer : CachedBehaviour
{
    BindVFXContainer? _player;

    /// <summary>The effects of this object.</summary>
    public BindVFXContainer player => _player ??= MakeContainer();

    public int Play(VFXPlayParams param)
    {
        enabled = true;
        return player.Play(param);
    }

    public T? Play<T>(VFXPlayParams param, out int id) where T : VFXBase
    {
        enabled = true;
        return player.Play<T>(param, out id);
    }

    /// <summary>Forgets the effects that play: they are no longer ended with the object.</summary>
    public void Rebind() => _player = MakeContainer();

    public bool Stop(int id) => player.Stop(id);

    public bool Stop(ref int id)
    {
        if (!player.Stop(id)) return false;
        id = VFXBase.InvalidId;
        return true;
    }

    /// <inheritdoc cref="BindVFXContainer.StopAll"/>
    public int StopAll() => player.StopAll();
    public int StopWithTags(int tagMask) => player.StopWithTags(tagMask);
    /// <inheritdoc cref="BindVFXContainer.StopAllBinded"/>
    public int StopAllBinded() => player.StopAllBinded();
    public int StopAllBindedWithTags(int tagMask) => player.StopAllBindedWithTags(tagMask);
    /// <inheritdoc cref="BindVFXContainer.SeparateBindedVFXId"/>
    public bool SeparateBindedVFXId(int id) => player.SeparateBindedVFXId(id);

    protected override void OnFinish()
    {
        _player?.StopAllBinded();
        _player = null;
    }

    void Update()
    {
        if (player.Update() == 0) enabled = false;
    }

    BindVFXContainer MakeContainer()
    {
        var container = new BindVFXContainer();
        container.Bind(transform);
        return container;
    }
}
