namespace PlumeGame;

/// <summary>The player, as the game-logic module fills it in.</summary>
public class PlayerDataBase
{
    public int code;
    public long uid;
    public int energy, curEnergy, buyEnergyCount, advEnergyCount, lastRecoverTime, createRoleTime, level, curLv, exp;
    public float oldPower;

    public int power { get; set; }
    public string? name { get; set; }
}
