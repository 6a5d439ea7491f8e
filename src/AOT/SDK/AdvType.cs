namespace PlumeGame;

/// <summary>Where in the game a rewarded video is offered.</summary>
public enum AdvType
{
    Shop = 0,
    Gacha = 1,
    Energy = 2,
    Rebirth = 3,
    ActivityShop = 4,
    RandmonShop = 5,
    Patrol = 6,
    RefreshSkill = 7,
    TV = 8,
    Bomb = 9,
    MedKit = 10,
    SkillBox = 11,
    FreeReward = 12,
    Magnet = 13,
    StageReward = 14,
}
