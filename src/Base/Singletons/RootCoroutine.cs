using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>Steps the routines of everything that has no component of its own.</summary>
public sealed class RootCoroutine : Behaviour
{
    readonly RoutineRunner co = new();

    public IEnumerator<float> RunCoroutine(IEnumerator<float> routine, RoutineSegment timing) => co.Run(routine, timing);

    /// <summary>To be yielded: the calling routine goes on when the other has ended.</summary>
    public float HoldUntilDone(IEnumerator<float>? routine) => co.HoldUntilDone(routine);

    public bool KillCoroutine(IEnumerator<float>? routine) => co.Kill(routine);

    void Update() => co.Update();
    void LateUpdate() => co.LateUpdate();
}
