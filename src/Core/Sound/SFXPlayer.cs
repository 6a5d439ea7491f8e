using Engine;
using Morvek.Base;
using UniSound;

/// <summary>Sounds that belong to an object and follow it.</summary>
public sealed class SFXPlayer : CachedBehaviour
{
    BindSFXContainer? m_bindSFXContainer;

    public BindSFXContainer bindSFXContainer
    {
        get
        {
            if (m_bindSFXContainer == null) Hold(new BindSFXContainer());
            return m_bindSFXContainer!;
        }
    }

    public bool PlayById(int id, bool is3d) => bindSFXContainer.PlayById(id, is3d);
    public bool Play(string? name, bool is3d) => bindSFXContainer.Play(name, is3d);
    public void SetSequenceMode(bool flag) => bindSFXContainer.SetSequence(flag);
    public bool IsFinished(string? name) => m_bindSFXContainer?.IsFinished(name) ?? true;
    public void StopAll() => m_bindSFXContainer?.StopAll();

    /// <summary>Each goes on with the other's sounds.</summary>
    public void Swap(SFXPlayer other)
    {
        BindSFXContainer? own = m_bindSFXContainer;
        Hold(other.m_bindSFXContainer);
        other.Hold(own);
    }

    void OnEnable() => bindSFXContainer.Bind(transform);

    void Update() => m_bindSFXContainer?.Update(Time.deltaTime);

    void Hold(BindSFXContainer? container)
    {
        m_bindSFXContainer = container;
        container?.Bind(transform);
    }
}
