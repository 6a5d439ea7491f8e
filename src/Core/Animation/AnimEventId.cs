namespace DarAdiva;

/// <summary>What happened at a moment of an animation.</summary>
public enum AnimEventId
{
    Undefine = 0,
    ActionBegin = 1,
    ActionEnd = 2,
    AnimEnd = 3,
    Hit = 4,
    Missile = 5,
    PlaySFX = 6,
    PlayVFX = 7,
    FootStep = 8,
    Command = 9,
    CameraShake = 10,
    CameraZoom = 11,
    SetLayer = 12,
    StopVFX = 13,
}
