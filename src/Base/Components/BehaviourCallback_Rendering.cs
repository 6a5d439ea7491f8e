using Engine;

namespace Morvek.Base;

public class BehaviourCallback_Rendering : Behaviour
{
    [NotStored] public BetterEvent<GameObject> onPreCull, onPreRender, onPostRender;

    void OnPreCull() => CallbackGuard.CallQuietly(ref onPreCull, gameObject);
    void OnPreRender() => CallbackGuard.CallQuietly(ref onPreRender, gameObject);
    void OnPostRender() => CallbackGuard.CallQuietly(ref onPostRender, gameObject);
}
