/*
 * Checks how SpriteManager finds a sprite by sheet path or by "@" and a group name, and how a
 * language patch takes precedence over the plain database. The three JSON files must be there
 * before Create reads them. The language is the static GlobalStatus.curAssetVariant, which the
 * test switches back and forth and leaves empty.
 */
using Morvek.Core;

namespace Morvek.Tests.Assets;

public class SpriteManagerTests
{
    /// <summary>
    /// A group maps either names to sheet indices, as "Things" does, or stands for a single index,
    /// as "Hats" does.
    /// </summary>
    const string Plain = """
        {"sheetPath2Index": ["UI/a.png", "UI/b.png"], "sheetsDataList": [{"hat": {}, "boot": {}}, {"hat": {}}],
         "sheetName2Index": {"Things": {"a": 0, "b": 1}, "Hats": 1}}
        """;

    [Fact]
    public void A_sprite_is_found_by_its_picture_or_group_in_the_language_of_the_player()
    {
        using var data = new DataCopy(
            ("SpriteDatabase.json", Plain),
            ("SpriteDatabase_LocalizedPatch.json", """{"zh": {"sheetPath2Index": ["UI/a.png"], "sheetsDataList": [{"boot": {}}]}}"""),
            ("AtlasSpriteDatabase.json", """{"sheetPath2Index": ["Atlas/c.png"], "sheetsDataList": [{"leaf": {}}], "sheetName2Index": {"Leaves": 0}}"""));
        // The language can be known before.
        GlobalStatus.curAssetVariant = "zh";
        SpriteManager sprites = SpriteManager.Create()!;
        Assert.Equal("zh", sprites.GetSprite("boot", "UI/a.png", 0).patchName);
        GlobalStatus.curAssetVariant = "";
        Assert.Equal("sprite[UI/a.png:boot-]", sprites.GetSprite("boot", "UI/a.png", 0).ToString());
        // Both sheets of "Things" have a "hat", and the first one is taken; "Hats" leads straight
        // to index 1.
        Assert.Equal(("UI/a.png", "UI/b.png"), (sprites.GetSprite("hat", "@Things", -1).assetPath, sprites.GetSprite("hat", "@Hats", -1).assetPath));
        Assert.Equal("atlassprite[Atlas/c.png:leaf-]", sprites.GetSprite("leaf", "@Leaves", -1).ToString());
        Assert.Equal((true, true), (sprites.GetSprite("boot", "UI/a.png", 1).isEmpty, sprites.GetSprite("coat", "@Things", -1).isEmpty));

        using var log = new LogNotes();
        SpriteManager.SpriteKey boot = sprites.GetSprite("boot", "UI/a.png", 0);
        Assert.Equal(1, sprites.Sprite_AddRef(boot));
        GlobalStatus.curAssetVariant = "zh";
        Assert.Equal("sprite[UI/a.png:boot-zh]", sprites.GetSprite("boot", "UI/a.png", 0).ToString());
        // The key was taken before the language changed, yet it still finds its own count and
        // brings it to 0. Destroy then has no "ref = " line to log.
        Assert.Equal(0, sprites.Sprite_Release(boot));
        GlobalStatus.curAssetVariant = "";
        SpriteManager.Destroy();
        Assert.Equal(0, log.Count("ref = "));
    }
}
