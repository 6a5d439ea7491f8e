using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>Steps the routines of everything that has no component of its own.</summary>
public sealed class RootCoroutine : Behaviour
{
    readonly RoutineRunner _runner = new();

    public IEnumerator<float> RunCoroutine(IEnumerator<float> routine, RoutineSegment timing) => _runner.Run(routine, timing);

    /// <summary>To be yielded: the calling routine goes on when the other has ended.</summary>
    public float HoldUntilDone(IEnumerator<float>? routine) => _runner.HoldUntilDone(routine);

    public bool KillCoroutine(IEnumerator<float>? routine) => _runner.Kill(routine);

    void Update() => _runner.Update();
    void LateUpdate() => _runner.LateUpdate();
}
