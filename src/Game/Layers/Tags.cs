namespace PlumeGame;

/// <summary>The project's tags. Those at the end are free for what the game names while it runs.</summary>
public static class Tags
{
    public enum TagName
    {
        Untagged, Respawn, Finish, EditorOnly, MainCamera, Player, GameController, GraphicOccluder, ShadowReceiver,
        TAG_CUSTOM0, TAG_CUSTOM1, TAG_CUSTOM2, TAG_CUSTOM3, TAG_CUSTOM4, TAG_CUSTOM5, TAG_CUSTOM6, TAG_CUSTOM7,
        TAG_CUSTOM8, TAG_CUSTOM9, TAG_CUSTOM10, TAG_CUSTOM11, TAG_CUSTOM12, TAG_CUSTOM13, TAG_CUSTOM14,
    }
}
