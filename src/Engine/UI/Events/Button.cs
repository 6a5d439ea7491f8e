/*
 * Invokes onClick when EventSystem, which finds OnPointerClick by name, delivers a click while
 * interactable.
 */
namespace Engine;

public sealed class Button : Behaviour
{
    public readonly EngineEvent onClick = new();

    public bool interactable { get; set; } = true;

    void OnPointerClick(PointerEvent pointer)
    {
        if (interactable) onClick.Invoke();
    }
}
