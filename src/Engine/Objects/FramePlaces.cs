using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>Where a component stands in each of the <see cref="LifeCycle.Phases"/>; 0 where it does not take part.</summary>
[InlineArray(5)]
struct FramePlaces
{
    int _first;
}
