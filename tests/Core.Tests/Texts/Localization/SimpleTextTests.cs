/*
 * Looks texts up in a small SimpleText.csv by their Chinese form and checks both the text and the
 * language it was found in.
 */
using Morvek.Base;
using Morvek.Localization;

namespace Morvek.Tests.Texts;

public class SimpleTextTests
{
    [Fact]
    public void Texts_are_found_by_their_chinese_form()
    {
        // The table is read once for the run, so one test asks for everything.
        using var files = new DataCopy(("SimpleText.csv", "\uFEFFzh,en,JA,ja\r\n开始,\"Start, \"\"now\"\"\",?,始める\r\n退出,,?,終了\r\n"));
        (string Key, Language Language, Language Found, string Text)[] cases =
        [
            ("开始", Language.en, Language.en, "Start, \"now\""),
            ("开始", Language.ja, Language.ja, "始める"),
            ("开始", Language.zh, Language.NotSet, "开始"),
            ("开始", Language.ko, Language.NotSet, "开始"),
            ("退出", Language.ja, Language.ja, "終了"),
            ("退出", Language.en, Language.NotSet, "退出"),
        ];
        // An empty cell, a language without a column and zh itself give the key back with NotSet;
        // ja takes 始める, not the question mark under JA.
        foreach (var (key, language, found, text) in cases)
            Assert.Equal((found, text), ApplicationStreamingAssetsLoader.SimpleText.GetLocalizedText(key, language));
    }
}
