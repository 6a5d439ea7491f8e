namespace Game.UI;

/// <summary>What a dialog lets the player choose.</summary>
public enum ConfirmType
{
    Yes = 0,
    YesOrNo = 1,
    ItemChange = 2,
}
