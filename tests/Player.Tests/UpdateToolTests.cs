/*
 * Builds small games in a temporary folder, runs the Content and Publisher tools on them as
 * separate processes, and checks the exit code, the error lines and the published files. The
 * constructor lays down a base game that publishes without errors, so a test writes only what it
 * adds or replaces, mostly in numbered folders under Updates. Write puts files below content, and
 * Publish runs Content first and Publisher only if that succeeds. Each test has its own instance
 * and folder, so none sees the output of another.
 */
using System;
using System.Diagnostics;
using System.IO;
using System.Security.Cryptography;
using System.Text.Json;

namespace Player.Tests;

/// <summary>The way of an update from its folder to the content server, with the tools that builds use.</summary>
public sealed class UpdateToolTests : IDisposable
{
    /// <summary>
    /// Holds the whole run: content is the input, while the packed game, signing.pem, modules and
    /// published come to lie beside it. Dispose removes all of it together.
    /// </summary>
    readonly string _folder = Directory.CreateTempSubdirectory("updates-").FullName;

    public UpdateToolTests()
    {
        // The picture in front of code.
        string cover = "content/Resources/Default/UI/Feather.png";
        // File.Copy makes no folders, so the target's folder has to exist first.
        Directory.CreateDirectory(Path.GetDirectoryName($"{_folder}/{cover}")!);
        // The picture comes from a content folder five levels above the built program, so the
        // tests need that folder tree around the build.
        File.Copy(PlayerProcess.ProgramFolder + "../../../../../" + cover, $"{_folder}/{cover}");
        // Version \"1.1\" is the program's own; the published list gives it with three parts, as
        // \"1.1.0\".
        Write("StreamingAssets/__builtin__.cfg", """{"app": {"version": "1.1"}}""");
        // The mask is written \"en-zh\" here, but the published list has it under \"zh-en\". Tests
        // that look a version up must use the second spelling.
        Write("StreamingAssets/Locale.cfg", """{"current": {"region": "Universal", "languagesMask": "en-zh"}}""");
        Write("StreamingAssets/Global.cfg", """{"envs": {"Android": {"Universal": {"cdn": "http://cdn", "prod": {"name": "prod"}}}}}""");
        Write("StreamingAssets/LuaRoot/Same.lua", "return 1");
        // Same.lua and Changed.lua start out alike; an update replaces only the second, so the two
        // can be told apart in what is published.
        Write("StreamingAssets/LuaRoot/Changed.lua", "return 1");
        Write("StreamingAssets/UConfig.lua", "{}");
    }

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void Changed_scripts_are_compiled_and_signed_and_settings_stay_text()
    {
        Write("Updates/2/StreamingAssets/LuaRoot/Changed.lua", "return 2");
        Write("Updates/2/StreamingAssets/UConfig.lua", "{ a = 1 }");
        // A stray file of the desktop, which must not count as an update's content: the next line
        // expects no error at all.
        Write("Updates/2/.DS_Store", "");
        Assert.Equal((0, ""), Publish());

        using JsonDocument versions = JsonDocument.Parse(File.ReadAllText(_folder + "/published/RemoteVersioning.json"));
        JsonElement version = versions.RootElement.GetProperty("Android").GetProperty("Universal").GetProperty("zh-en");
        // The resource version is the number of the update's folder, 2, while the program's
        // version stays that of the base game.
        Assert.Equal((2, "1.1.0"), (version.GetProperty("resVersion").GetInt32(), version.GetProperty("appVersion").GetString()));
        // Just one compiled copy, though the base game has a script of this name too: what did not
        // come with the update is not published as a script.
        Assert.Single(Directory.GetFiles(_folder + "/published/LuaRoot", "Changed_*.luac"));
        // The pattern ends in .lua, so a compiled .luac would not be counted and the test would
        // fail if settings were compiled.
        Assert.Equal(2, Directory.GetFiles(_folder + "/published", "UConfig_*.lua").Length);
        string[] lists = Directory.GetFiles(_folder + "/published", "CodeDigests_*.json");
        // There can be several lists of digests; it is enough that one of them names the script,
        // under its compiled ending.
        Assert.Contains(lists, static list => File.ReadAllText(list).Contains("LuaRoot/Changed.luac"));
    }

    [Fact]
    public void A_game_without_updates_is_published_and_so_is_one_that_changes_its_settings()
    {
        // There is no Updates folder yet at this point. The second run below works on the same
        // folder, with the key and the published files that this one left.
        Assert.Equal((0, ""), Publish());
        // These settings have no \"Android\" level, unlike those of the base game, and their
        // address must still arrive in the version list.
        Write("Updates/2/StreamingAssets/Global.cfg", """{"envs": {"Universal": {"cdn": "http://new", "prod": {"name": "prod"}}}}""");
        Assert.Equal((0, ""), Publish());
        Assert.Contains("http://new", File.ReadAllText(_folder + "/published/RemoteVersioning.json"));
    }

    /// <summary>They ask in the words of the settings that they have, and with the version of the program.</summary>
    [Fact]
    public void Games_find_an_update_that_changes_what_they_ask_for()
    {
        Write("Updates/2/StreamingAssets/Locale.cfg", """{"current": {"region": "Universal", "languagesMask": "zh-en-ja"}}""");
        // Update 3 leaves the region with English alone. A game that already has it asks for
        // \"en\", one with the built-in settings for \"zh-en\".
        Write("Updates/3/StreamingAssets/Locale.cfg",
            """{"current": {"region": "Universal", "languagesMask": "zh-en"}, "regions": {"Universal": {"languages": ["en"], "default_language": "en"}}}""");
        Assert.Equal((0, ""), Publish());
        using JsonDocument versions = JsonDocument.Parse(File.ReadAllText(_folder + "/published/RemoteVersioning.json"));
        // Their region decides which languages they have: the built-in ones have no Japanese.
        foreach (string languages in (string[])["zh-en", "en"])
        {
            JsonElement version = versions.RootElement.GetProperty("Android").GetProperty("Universal").GetProperty(languages);
            // Both ways of asking must lead to update 3, the newest, and not to update 2 or to
            // nothing.
            Assert.Equal((3, "1.1.0"), (version.GetProperty("resVersion").GetInt32(), version.GetProperty("appVersion").GetString()));
        }
    }

    [Fact]
    public void Files_of_an_update_that_no_game_would_get_are_told()
    {
        Write("Updates/2/StreamingAssets/__builtin__.cfg", """{"app": {"version": "2.0"}}""");
        Write("Updates/2/StreamingAssets/ScriptData/new.bin", "1");
        // Without TrimEnd the last line break would give Split an empty third entry, and the count
        // of two below would fail.
        string[] told = Publish().Errors.TrimEnd().Split('\n');
        Assert.Equal(2, told.Length);
        // The order is not that of writing: new.bin was written second and is told first.
        Assert.StartsWith("content/Updates/2/StreamingAssets/ScriptData/new.bin(1): error: no update brings this file", told[0]);
    }

    [Fact]
    public void A_file_in_the_place_of_a_folder_is_told_with_both_sources()
    {
        // The base game already has scripts in a folder LuaRoot, so this file claims the same path
        // as that folder.
        Write("Updates/2/StreamingAssets/LuaRoot", "x");
        var (code, answer) = Publish();
        Assert.Equal(1, code);
        // The expected text stops after \"with \", where the other source follows, and starts at
        // /content because the path before it differs from run to run.
        Assert.Contains("/content/Updates/2/StreamingAssets/LuaRoot(1): error: 'StreamingAssets/LuaRoot' is a folder elsewhere, with ", answer);
    }

    [Fact]
    public void All_games_are_offered_the_latest_servers_in_a_signed_list()
    {
        Write("StreamingAssets/ServerList.json", """{"serverList": [{"name": "Old"}]}""");
        Write("Updates/2/StreamingAssets/ServerList.json", """{"serverList": [{"name": "Old"}, {"name": "New"}]}""");
        Assert.Equal((0, ""), Publish());
        using JsonDocument list = JsonDocument.Parse(File.ReadAllText(_folder + "/published/ServerList.json"));
        // The update's list takes the place of the built-in one. Were the two joined, the names
        // would be Old, Old, New, and index 1 would hold \"Old\".
        Assert.Equal("New", list.RootElement.GetProperty("serverList")[1].GetProperty("name").GetString());
        using var key = RSA.Create();
        // The test never writes this key file; it only passes the path to the tools, and the key
        // is there once they have run.
        key.ImportFromPem(File.ReadAllText(_folder + "/signing.pem"));
        // The signature covers the list as compact JSON, without the \"sign\" entry and without
        // the spaces that the source file has. Any change in how the list is written out before
        // signing breaks this check.
        Assert.True(key.VerifyData(
            """{"serverList":[{"name":"Old"},{"name":"New"}]}"""u8, list.RootElement.GetProperty("sign").GetBytesFromBase64(),
            HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1));
    }

    [Fact]
    public void Faults_of_scripts_are_told_together_with_folder_and_line()
    {
        // The first line is valid and the second is not, so the (2) in the message shows that
        // lines are counted from 1 and that the right one is named.
        Write("StreamingAssets/LuaRoot/Same.lua", "return 1\nx = = 2");
        Write("Updates/2/StreamingAssets/LuaRoot/New.lua", "end");
        var (code, answer) = Publish();
        Assert.Equal(1, code);
        // The line break put before the answer lets the pattern match even when this message is
        // the very first line. The next check has no such help, so New.lua must come after another
        // line.
        Assert.Contains("\ncontent/StreamingAssets/LuaRoot/Same.lua(2): error: ", "\n" + answer);
        Assert.Contains("\ncontent/Updates/2/StreamingAssets/LuaRoot/New.lua(1): error: ", answer);
        // A second run must fail as well: nothing that the failed one left behind may make the
        // faulty scripts pass as done.
        Assert.NotEqual(0, Publish().Code);
    }

    [Fact]
    public void Fields_and_properties_that_nothing_has_and_values_of_a_wrong_kind_are_told_with_their_lines()
    {
        // One triangle without a name of its own. The mesh in it goes by the file's name, which is
        // why a message below offers \"Rock\" as the part.
        Write("Models/Rock.obj", "v 0 0 0\nv 0 1 0\nv -1 0 0\nf 1 2 3\n");
        Write("Scenes/Slips.engine", """
            {"objects": [
                {"id": 1, "components": [{"type": "PlumeGame.SceneRoot, Assembly-Host", "f": {"odd": 1, "tag": "x"}}]},
                {"id": 2, "components": [{"type": "Engine.MeshFilter, Engine", "f": {"sharedMesh": {"a": "Models/Rock.obj"}}}]},
                {"id": 3, "components": [{"type": "Engine.Transform, Engine", "f": {"localPosition": [1, 2], "localScale": [1, 1, 1]}}]},
                {"id": 4, "components": [{"type": "GOActions.GOA_DelayCall, Assembly-Host", "f": {"onTimerComplete": {"listeners": [
                    {"methd": "Play"}, {"argument": "one"}, {"target": {"o": 1}}, {"target": {"o": 5}}]}}}]},
                {"id": 6, "components": [{"type": "Engine.Image, Engine", "f": {"sprite": {"a": "Resources/Default/UI/Feather.png", "p": "Feather"}}}]},
                {"id": 7, "components": [{"type": "GOActions.GOA_DelayCall"}]},
                {"id": 8, "components": [{"type": "Engine.RectTransform, Engine", "f": {"localPosition": [0, 1.5, 1]}}]},
                {"id": 9, "components": [{"type": "Morvek.Core.LuaBehaviour, Morvek_Core", "f": {"m_sourcePath": "Smae.lua"}}]},
                {"id": 10, "components": [{"type": "Morvek.Core.LuaBehaviour, Morvek_Core", "f": {"m_sourcePath": "Same"}}]},
                {"id": 11, "components": [{"type": "Engine.Light, Engin"}, {"type": "Gallery, Player"}]},
                {"id": 13, "components": [{"type": "Engine.MeshFilter, Engine", "f": {"sharedMesh": "Models/Rock.obj"}}]},
                {"id": 14, "components": [{"type": "Engine.MeshRenderer, Engine", "f": {"materials": {"a": "Bare.mat"}}}]},
                {"id": 15, "components": [{"type": "Engine.Vector3, Engine"}]},
                {"id": 12, "components": [{"type": "ZUVovadar.GOU_AssetPathList, Morvek_Core", "f": {"m_pathList": [
                    {"assetPath": {"loaderType": 2, "path": "Dsut"}}, {"assetPath": {"loaderType": 3, "path": "Step"}}]}}]}]}
            """);
        // The shader is given by its file name as plain text, which finds none, and still the
        // values are judged. \"_Glow\" and \"_Tint\", declared in Broken.shader, bring no message,
        // while \"_Colour\" does.
        Write("Paint.mat", """
            {"shader": "Broken.shader",
             "values": {"_Glow": 1, "_Tint": [1, 0, 0, 1],
              "_Colour": 1,
              "_MainTex": "Resources/Default/UI/Feather.png",
              "_BumpMap": {"a": "Models/Rock.obj"},
              "_Color": "red"}}
            """);
        // Here the texture has the right form, with scale and offset, so the only fault is the
        // shader, which points to a model.
        Write("Bare.mat", """{"shader": {"a": "Models/Rock.obj"}, "values": {"_MainTex": {"st": [1, 1, 0, 0], "a": "Resources/Default/UI/Feather.png"}}}""");
        // The first set is in order; only the empty second one is told.
        Write("Early.shadervariants", """{"sets": [{"shader": "Fernhollow/Scene/Master"}, {}]}""");
        Write("Broken.shader", """
            @shader Broken
            @property _Glow float 1
            @property _Tint color
            @property _Color color 1 1 1 1
            @property _MainTex texture white
            @property _BumpMap texture normal
            @pass
            @wrong
            """);
        // The first transition has no \"from\" and is accepted; only the misspelt target of the
        // second is told.
        Write("Walk.controller", """{"layers": [{"states": [{"name": "rest"}], "transitions": [{"to": "rest"}, {"from": "rest", "to": "rset"}]}]}""");
        Write("Spin.anim", """{"curves": [{"property": "localPositon.x", "keys": []}]}""");
        Write("Updates/2/StreamingAssets/Tables/Heroes.json", "{\"sprout\": {\"speed\": 3,\n \"sped\": 4,\n \"turnSpeed\": \"fast\"}}");
        // No other test hands over real modules. Fields such as those of SceneRoot can only be
        // checked against compiled classes, so the folder of Game.Main is derived from that of the
        // player.
        var (code, answer) = Publish(PlayerProcess.ProgramFolder.Replace("/src/Player/", "/game/Game.Main/"));
        Assert.Equal(1, code);
        // Each entry is a piece of a message, sometimes cut short where the rest doesn't matter,
        // and their order here is free.
        string[] expected =
        [
            "Paint.mat(1): error: there is no shader of the name 'Broken.shader'; the file is {\"a\": \"Broken.shader\"}",
            "Paint.mat(3): error: no shader has a property '_Colour'",
            "Paint.mat(4): error: '_MainTex' takes a texture {\"a\": path}, with \"st\": [1, 1, 0, 0] for scale and offset, not \"Resources/",
            "Paint.mat(5): error: '_BumpMap': 'Models/Rock.obj' is no Texture",
            "Paint.mat(6): error: '_Color' takes a colour [red, green, blue, opacity], not \"red\"",
            "Bare.mat(1): error: 'Models/Rock.obj' is no Shader",
            "Early.shadervariants(1): error: there is no \"shader\"",
            "Walk.controller(1): error: the layer has no state 'rset', only rest",
            "Spin.anim(1): error: Transform has no property 'localPositon.x'",
            "Broken.shader(8): error: '@wrong' is not understood here",
            "Slips.engine(2): error: object 1: SceneRoot has no field 'odd'",
            "Slips.engine(2): error: object 1: SceneRoot does not store its 'tag': public fields are stored, and private ones marked [Stored]",
            "Slips.engine(3): error: object 2: MeshFilter.sharedMesh: 'Models/Rock.obj' is no Mesh; \"p\" names a part of it: Rock",
            "Slips.engine(4): error: object 3: Transform.localPosition: 3 numbers expected, not 2",
            "Slips.engine(5): error: object 4: GOA_DelayCall.onTimerComplete: EngineEvent_Object.listeners: StoredListener has no field 'methd'",
            "Slips.engine(5): error: object 4: GOA_DelayCall.onTimerComplete: EngineEvent_Object.listeners: StoredListener.argument: number expected",
            "Slips.engine(5): error: object 4: GOA_DelayCall.onTimerComplete: EngineEvent_Object.listeners: StoredListener.target: nothing has the id 5",
            "Slips.engine(7): error: object 6: Image.sprite: 'Resources/Default/UI/Feather.png' has no sprite; "
                + "with \"sprites\": [{}] in Feather.png.import the whole picture is one",
            "Slips.engine(8): error: object 7: 'GOActions.GOA_DelayCall' needs the module of the class behind it",
            "Slips.engine(9): error: object 8: RectTransform.localPosition: x and y come from \"anchoredPosition\"",
            "Slips.engine(10): error: object 9: LuaBehaviour.m_sourcePath: there is no script 'Smae.lua'",
            "Slips.engine(12): error: object 11: 'Engine.Light, Engin': the game has no module of this name",
            "Slips.engine(13): error: object 13: MeshFilter.sharedMesh: a reference {\"a\": path} is expected, not \"Models/Rock.obj\"",
            "Slips.engine(14): error: object 14: MeshRenderer.materials: a list [..] is expected, not {\"a\":\"Bare.mat\"}",
            "Slips.engine(15): error: object 15: 'Engine.Vector3, Engine' is no Component",
            "Slips.engine(16): error: object 12: GOU_AssetPathList.m_pathList: Item.assetPath: there is no asset 'Assets/Resources/VFX/Dsut.prefab'",
            "Updates/2/StreamingAssets/Tables/Heroes.json(2): error: there is no field 'sped'",
            "Updates/2/StreamingAssets/Tables/Heroes.json(3): error: 'turnSpeed' takes a number, not \"fast\"",
        ];
        Assert.All(expected, line => Assert.Contains(line, answer));
        // The equal count means that nothing else may be complained about. A new slip above needs
        // its line in the list, and a message for a valid entry fails the test.
        Assert.Equal(expected.Length, answer.TrimEnd().Split('\n').Length);
    }

    [Fact]
    public void A_module_that_the_game_does_not_have_is_a_fault()
    {
        // The file is empty; the fault expected is about its name, not about what is in it.
        Write("Updates/2/Code/Game.Mian.dll", "");
        var (code, answer) = Publish();
        Assert.Equal(1, code);
        Assert.Contains("/Updates/2/Code/Game.Mian.dll(1): error: the game has no module of this name", answer);
    }

    /// <summary>
    /// Paths are relative to content, so \"Updates/2/x\" becomes content/Updates/2/x. A file that
    /// exists is replaced, which is how a test changes the base game.
    /// </summary>
    void Write(string path, string text)
    {
        string file = $"{_folder}/content/{path}";
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
    }

    /// <param name="modules">The folder of the game's compiled modules; without one the game has none.</param>
    (int Code, string Errors) Publish(string? modules = null)
    {
        // An empty folder stands for a game without modules. CreateDirectory accepts one that
        // exists, so Publish can be called twice in a test.
        modules ??= Directory.CreateDirectory(_folder + "/modules").FullName;
        string key = _folder + "/signing.pem";
        var packed = Run("Content", "build", _folder + "/content", _folder, "--code", modules, "--key", key);
        // If Content fails, its code and errors are the result and nothing is published; otherwise
        // the result is Publisher's alone.
        return packed.Code != 0 ? packed : Run("Publisher", _folder, key, _folder + "/published");
    }

    internal static (int Code, string Errors) Run(string tool, params string[] arguments)
    {
        // Each tool is built beside the player, so swapping one part of the path finds it:
        // /src/Player/ becomes /tools/Content/, followed by Content.dll.
        string program = PlayerProcess.ProgramFolder.Replace("/src/Player/", $"/tools/{tool}/") + tool + ".dll";
        var start = new ProcessStartInfo("dotnet", [program, .. arguments]) { RedirectStandardError = true, RedirectStandardOutput = true };
        using Process process = Process.Start(start)!;
        // Read to the end before waiting: a tool with more errors than the pipe holds would block
        // on writing and never exit.
        string errors = process.StandardError.ReadToEnd();
        process.WaitForExit();
        return (process.ExitCode, errors);
    }
}
