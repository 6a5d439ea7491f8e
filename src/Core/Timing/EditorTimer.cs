using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The time of a frame, for code that also runs in the editor while no game runs.</summary>
public sealed class EditorTimer : BehaviourSingleton<EditorTimer>
{
    public static float deltaTime => Time.deltaTime;
}
