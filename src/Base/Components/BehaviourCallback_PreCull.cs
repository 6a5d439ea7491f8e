/*
 * Passes the engine's OnPreCull call to listeners, along with its object.
 */
using Engine;

namespace Morvek.Base;

public class BehaviourCallback_PreCull : Behaviour
{
    [NotStored] public BetterEvent<GameObject> onPreCull;

    void OnPreCull() => onPreCull.Invoke(gameObject);
}
