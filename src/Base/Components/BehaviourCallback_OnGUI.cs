/*
 * Passes the engine's OnGUI call to listeners, along with its object.
 */
using Engine;

namespace Morvek.Base;

public class BehaviourCallback_OnGUI : Behaviour
{
    [NotStored] public BetterEvent<GameObject> onGUI;

    void OnGUI() => onGUI.Invoke(gameObject);
}
