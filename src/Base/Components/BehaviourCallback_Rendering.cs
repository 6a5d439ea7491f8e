/*
 * Passes the culling, pre-render and post-render callbacks on, each to its own event, along with
 * its object.
 */
using Engine;

namespace Morvek.Base;

public class BehaviourCallback_Rendering : Behaviour
{
    [NotStored] public BetterEvent<GameObject> onPreCull, onPreRender, onPostRender;

    void OnPreCull() => onPreCull.Invoke(gameObject);
    void OnPreRender() => onPreRender.Invoke(gameObject);
    void OnPostRender() => onPostRender.Invoke(gameObject);
}
