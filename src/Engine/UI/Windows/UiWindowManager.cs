using System.Collections.Generic;

namespace Engine;

/// <summary>Opens windows from their templates, below its own object. A closed window is kept for the next time.</summary>
public sealed class UiWindowManager : Behaviour
{
    readonly Dictionary<string, UiWindowId> _ids = [];

    public IReadOnlyCollection<UiWindowId> ids => _ids.Values;

    /// <summary>Null when no window has the name.</summary>
    public UiWindowId? this[string name] => _ids.GetValueOrDefault(name);

    /// <param name="name">Takes the place of a window that has the name already.</param>
    /// <param name="template">Switched off, so that its copies wake only when they know what to show.</param>
    public UiWindowId Register(string name, GameObject template) =>
        _ids[name] = new UiWindowId(name, this, template.TryGetComponent(out UiWindow? window) ? window.GetType() : typeof(UiWindow), template);

    /// <summary>One that is open already comes to the front.</summary>
    public UiWindow? Open(UiWindowId id, object? properties = null)
    {
        if (id.instance is not { } window || !window)
        {
            GameObject made = Instantiate(id.Template);
            made.transform.SetParent(transform, false);
            window = made.TryGetComponent(out UiWindow? found) ? found : made.AddComponent<UiWindow>();
            id.instance = window;
        }
        window.SetProperties(properties);
        // Before it wakes: it may find nothing to show, and close itself.
        window.isOpen = true;
        window.gameObject.SetActive(true);
        window.transform.SetAsLastSibling();
        window.GetComponent<Canvas>()?.MoveToFront();
        return window;
    }

    public void Close(UiWindowId id)
    {
        if (id.instance is not { } window || !window) return;
        window.isOpen = false;
        window.gameObject.SetActive(false);
    }
}
