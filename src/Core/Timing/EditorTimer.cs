using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The frame's time for what is also stepped while no game runs.</summary>
public sealed class EditorTimer : BehaviourSingleton<EditorTimer>
{
    public static float deltaTime => Time.deltaTime;
}
