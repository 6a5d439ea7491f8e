using Engine;
using Morvek.Base;
using Morvek.Core;
using UniSound;

/// <summary>Sounds that belong to an object and follow it. When it goes, what has begun is heard to its end, except what would go on for ever.</summary>
public sealed class SFXPlayer : CachedBehaviour, ISpawnable
{
    BindSFXContainer? _bindSFXContainer;

    public BindSFXContainer bindSFXContainer
    {
        get
        {
            if (_bindSFXContainer == null) Hold(new BindSFXContainer());
            return _bindSFXContainer!;
        }
    }

    public bool PlayById(int id, bool is3d) => bindSFXContainer.PlayById(id, is3d);
    public bool Play(string? name, bool is3d) => bindSFXContainer.Play(name, is3d);
    public void SetSequenceMode(bool flag) => bindSFXContainer.SetSequence(flag);
    public bool IsFinished(string? name) => _bindSFXContainer?.IsFinished(name) ?? true;
    public void StopAll() => _bindSFXContainer?.StopAll();

    /// <summary>Exchanges the sounds of two players.</summary>
    public void Swap(SFXPlayer other)
    {
        BindSFXContainer? own = _bindSFXContainer;
        Hold(other._bindSFXContainer);
        other.Hold(own);
    }

    public void OnDespawned()
    {
        _bindSFXContainer?.LetGo();
        // The next user gets a player like a new one.
        _bindSFXContainer?.SetSequence(false);
    }

    protected override void OnFinish() => _bindSFXContainer?.LetGo();

    void OnEnable() => Hold(bindSFXContainer);
    void OnDisable() => _bindSFXContainer?.Hide(true);

    void Update() => _bindSFXContainer?.Update(Time.deltaTime);

    void Hold(BindSFXContainer? container)
    {
        _bindSFXContainer = container;
        container?.Bind(transform);
        container?.Hide(!isActiveAndEnabled);
    }
}
