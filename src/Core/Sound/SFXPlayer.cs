using Engine;
using Morvek.Base;
using UniSound;

/// <summary>Sounds that belong to an object and follow it.</summary>
public sealed class SFXPlayer : CachedBehaviour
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

    void OnEnable() => bindSFXContainer.Bind(transform);

    void Update() => _bindSFXContainer?.Update(Time.deltaTime);

    void Hold(BindSFXContainer? container)
    {
        _bindSFXContainer = container;
        container?.Bind(transform);
    }
}
