/*
 * Lists the project's tags twice, as numbers in TagName and as the strings for the same tags.
 * UserTags passes both types to DynamicTags with the prefix TAG_CUSTOM, so the custom names must
 * stay alike in both lists and keep that prefix.
 */
namespace PlumeGame;

/// <summary>The project's tags. Those at the end are free for what the game names while it runs.</summary>
public static class Tags
{
    public enum TagName
    {
        /// <summary>
        /// Custom tag n has the number 9 + n, so TAG_CUSTOM14 is 23.
        /// </summary>
        Untagged = 0, Respawn = 1, Finish = 2, EditorOnly = 3, MainCamera = 4,
        Player = 5, GameController = 6, GraphicOccluder = 7, ShadowReceiver = 8, TAG_CUSTOM0 = 9,
        TAG_CUSTOM1 = 10, TAG_CUSTOM2 = 11, TAG_CUSTOM3 = 12, TAG_CUSTOM4 = 13, TAG_CUSTOM5 = 14,
        TAG_CUSTOM6 = 15, TAG_CUSTOM7 = 16, TAG_CUSTOM8 = 17, TAG_CUSTOM9 = 18, TAG_CUSTOM10 = 19,
        TAG_CUSTOM11 = 20, TAG_CUSTOM12 = 21, TAG_CUSTOM13 = 22, TAG_CUSTOM14 = 23,
    }

    /// <summary>
    /// Each value repeats the spelling of its TagName member, while the constants are in capitals.
    /// </summary>
    public const string
        UNTAGGED = "Untagged", RESPAWN = "Respawn", FINISH = "Finish", EDITORONLY = "EditorOnly",
        MAINCAMERA = "MainCamera", PLAYER = "Player", GAMECONTROLLER = "GameController", GRAPHICOCCLUDER = "GraphicOccluder",
        SHADOWRECEIVER = "ShadowReceiver", TAG_CUSTOM0 = "TAG_CUSTOM0", TAG_CUSTOM1 = "TAG_CUSTOM1", TAG_CUSTOM2 = "TAG_CUSTOM2",
        TAG_CUSTOM3 = "TAG_CUSTOM3", TAG_CUSTOM4 = "TAG_CUSTOM4", TAG_CUSTOM5 = "TAG_CUSTOM5", TAG_CUSTOM6 = "TAG_CUSTOM6",
        TAG_CUSTOM7 = "TAG_CUSTOM7", TAG_CUSTOM8 = "TAG_CUSTOM8", TAG_CUSTOM9 = "TAG_CUSTOM9", TAG_CUSTOM10 = "TAG_CUSTOM10",
        TAG_CUSTOM11 = "TAG_CUSTOM11", TAG_CUSTOM12 = "TAG_CUSTOM12", TAG_CUSTOM13 = "TAG_CUSTOM13", TAG_CUSTOM14 = "TAG_CUSTOM14";
}
