using Engine;

namespace Morvek.Game;

/// <summary>Settings that the game reads when it places an entity.</summary>
public sealed class EntityPositionFixer : Behaviour
{
    public bool m_enable = true;
    public float m_offset;
    public Color m_color = Color.white;
}
