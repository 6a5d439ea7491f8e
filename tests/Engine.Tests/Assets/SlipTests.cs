/*
 * Writes a whole folder of faulty content, builds it once and compares the lines of the one
 * exception with a table. Each row of the table is a file, its text and a piece of the message it
 * has to cause. The helpers at the end put every object or sound on a line of its own, so that the
 * line numbers in the answers can be counted from the arguments. Because all rows share one build,
 * a new row must not disturb the others, and its answer must fit no other message.
 */
using System;
using System.Linq;
using Content;

namespace Engine.Tests;

/// <summary>What happens to everybody who draws and writes. The answer names the file, its line, and what is wrong there.</summary>
public sealed class SlipTests : IDisposable
{
    const string Model = "v 0 0 0\nv 0 1 0\nv -1 0 0\nf 1 2 3\n";
    /// <summary>
    /// The end of an object: its last } ] } close the component, the list of components and the
    /// object itself. Whoever uses it must have opened both the object and the list, as the second
    /// object of Flat.engine does with a transform of its own in front.
    /// </summary>
    const string Parts = """
        {"type": "Engine.MeshFilter, Engine", "f": {"sharedMesh": {"a": "Models/Rock.obj", "p": "Rock"}}}, {"type": "Engine.MeshRenderer, Engine"}]}
        """;
    /// <summary>
    /// Opens the list that Parts closes, so a row writes only the start of its object, up to and
    /// with the comma.
    /// </summary>
    const string Rock = "\"components\": [" + Parts;

    /// <summary>
    /// An empty answer marks a file that causes no message of its own but is needed by another row:
    /// Painted.obj is in order, and its .import is not. An answer is a piece of a message and may
    /// stop anywhere, but it has to be found in exactly one line; files of the same name therefore
    /// differ in their folder or in what is said. Shared.cginc is included by two shaders and still
    /// told once. A byte order mark at the start does not shift the lines, as the two files named
    /// Marked show.
    /// </summary>
    static readonly (string File, string Text, string Answer)[] s_slips =
    [
        ("Scenes/Copied.engine", Scene("""{"id": 1, "name": "First", """ + Rock, """{"id": 1, "name": "Copy", """ + Rock),
            "Copied.engine(3): error: 'Copy': another object has the id 1"),
        ("Scenes/Circle.engine", Scene("""{"id": 1, "parent": 2, """ + Rock, """{"id": 2, "parent": 1, """ + Rock),
            "Circle.engine(2): error: object 1: it hangs below itself"),
        ("Scenes/Lost.engine", Scene("""{"id": 1, "parent": 7, """ + Rock), "Lost.engine(2): error: object 1: there is no object with the id 7"),
        ("Scenes/Yes.engine", Scene("""{"id": 1, "static": "yes", """ + Rock), "Yes.engine(2): error: object 1: \"static\" is true or false, not \"yes\""),
        ("Scenes/Flat.engine", Scene(
            """{"id": 1, "static": true, """ + Rock,
            """{"id": 2, "static": true, "components": [{"type": "Engine.Transform, Engine", "f": {"localPosition": [1, 2]}}, """ + Parts),
            "Flat.engine(3): error: object 2: \"localPosition\" takes 3 numbers, not [1,2]"),
        ("Scenes/Empty.engine", "", "Empty.engine(1): error: the file is empty"),
        ("Things/Copied.prefab", Scene("""{"id": 7}""", """{"id": 7}"""), "Copied.prefab(3): error: object 7: another"),
        ("Things/Empty.prefab", "\n", "Empty.prefab(1): error: the file is empty"),
        ("Things/Empty.mat", "", "Empty.mat(1): error: the file is empty"),
        ("Things/Odd.mat", "{\n \"valeus\": {}}", "Odd.mat(2): error: there is no section 'valeus', only shader, values"),
        ("Things/Odd.prefab", Scene("""{"id": 1, "component": []}"""), "Odd.prefab(2): error: object 1: there is no member 'component', only id, parent"),
        ("Things/Twice.prefab", Scene("""{"id": 1, "components": [{"f": {"a": 1, "a": 2}}]}"""),
            "Twice.prefab(2): error: there is another 'a' before this one"),
        ("Things/Walk.controller", "{\"layers\": [{\"states\": [\n{\"name\": \"Walk\", \"lop\": true}]}]}",
            "Walk.controller(2): error: there is no member 'lop', only name, weight"),
        ("Things/Blended.mat", "{\n \"queue\": \"Transparent\"}", "Blended.mat(2): error: 'queue' takes a whole number, such as 3000 for what"),
        ("Things/Other.prefab", """{"object": [{"id": 1}]}""", "Other.prefab(1): error: there is no section 'object', only id, objects"),
        ("Things/None.prefab", Scene(), "None.prefab(1): error: there is no object"),
        ("Things/Off.prefab", Scene("""{"id": 1, "active": "no"}"""), "Off.prefab(2): error: object 1: 'active' takes true or false"),
        ("Things/Short.prefab", Scene("""{"id": 1, "components": ["Engine.Light, Engine"]}"""), "Short.prefab(2): error: object 1: a component is {\"type\""),
        ("Things/Still.controller", "{\"layers\": [{\"states\": [\n{\"clip\": \"Things/Walk.anim\"}]}]}",
            "Still.controller(2): error: 'clip' takes a reference {\"a\": path}, not \"Things/Walk.anim\""),
        ("Things/Mirror.rendertexture", """{"format": "ARGB23"}""", "Mirror.rendertexture(1): error: 'format' takes one of ARGB32, Depth"),
        ("Things/Plain.asset", "{}", "Plain.asset(1): error: \"type\" is missing"),
        ("Things/Cut.mat", "{\n \"shader\": ", "Cut.mat(2): error: "),
        ("Models/NoFaces.mesh.asset", """{"vertices": [0, 0, 0]}""", "NoFaces.mesh.asset(1): error: \"indices\" is missing"),
        ("Models/Flat.mesh.asset", """{"vertices": [], "normls": []}""", "Flat.mesh.asset(1): error: there is no member 'normls'"),
        ("Models/Round.mesh.asset", "{\"shapes\": [\n{\"outlin\": []}]}", "Round.mesh.asset(2): error: there is no member 'outlin', only outline, box"),
        ("Models/Smooth.obj", "s\n" + Model, "Smooth.obj(1): error: 's' needs the number of a group"),
        ("Models/Comma.obj", "v 0 0 0\nv 1,5 0 0\n" + Model, "Comma.obj(2): error: '1,5' is no number"),
        ("Models/Nan.obj", "vt 0 nan\n" + Model, "Nan.obj(1): error: 'nan' is no number"),
        ("Models/Painted.obj", "usemtl red\n" + Model, ""),
        ("Models/Painted.obj.import", """{"id": "painted", "materials": {"red": 5}}""",
            "Painted.obj.import(1): error: \"materials\": there is no material '5'"),
        ("Models/Wooden.obj", "usemtl Holz\n" + Model, ""),
        ("Models/Wooden.obj.import", """{"id": "wooden", "materials": {"Hloz": "painted"}}""",
            "Wooden.obj.import(1): error: \"materials\": the model has no material 'Hloz', only 'Holz'"),
        ("Texts/Slash.txt", "", ""),
        ("Texts/Slash.txt.import", """{"id": "a/b"}""", "Slash.txt.import(1): error: the id 'a/b' may have letters"),
        ("Texts/Loud.txt", "", ""),
        ("Texts/Loud.txt.import", "{\"id\": \"loud\",\n\"filter\": \"Point\"}", "Loud.txt.import(2): error: there is no \"filter\", only id, package, file"),
        ("Pictures/Dot.tga.import", """{"id": "dot", "wrap": "Clmap"}""", "Dot.tga.import(1): error: \"wrap\": one of Repeat, Clamp"),
        ("Pictures/Knob.tga.import", "{\"id\": \"knob\",\n\"sprites\": [{\"nam\": \"Knob\"}]}",
            "Knob.tga.import(2): error: \"sprites\": there is no \"nam\", only name, rect"),
        ("Pictures/Pair.tga.import", """{"id": "pair", "sprites": [{}, {}]}""", "Pair.tga.import(1): error: \"sprites\": two sprites have the name 'Pair'"),
        ("Pictures/Print.psd", "8BPS\0\u0001\0\0\0\0\0\0\0\u0004\0\0\0\u0001\0\0\0\u0001\0\u0008\0\u0004\0\0\0\0",
            "Print.psd(1): error: the picture or its options cannot be read: it is a PSD in CMYK; save it in RGB"),
        ("Pictures/Packed.bmp", "BM" + new string('\0', 28) + "\u0001" + new string('\0', 24), "read: it is a compressed BMP; save it without compression"),
        ("Pictures/Page.png", "RIFF\0\0\0\0WEBPVP8 ", "read: it is a WebP picture, whatever its name says; save it as .png"),
        ("Fonts/Page.ttf", "wOF2\0\u0001\0\0", "Page.ttf(1): error: it is a font packed for web pages"),
        ("Fonts/Family.ttf", "ttcf\0\u0001\0\0", "Family.ttf(1): error: it is a collection of fonts; save the one"),
        ("Pictures/Cut.png", "", "Cut.png(1): error: the picture or its options cannot be read: it is cut off"),
        ("Pictures/All/Joined.png.import", """{"id": "joined", "atlas": "Pictures/All"}""",
            "Joined.png.import(1): error: \"atlas\": 'Pictures/All/Joined.png' in that folder"),
        ("Sounds/Picture.wav", "\u0089PNG and so on", "Picture.wav(1): error: it is no WAV, MP3 or OGG file"),
        ("Shaders/A.shader", "@shader A\n@pass\n@include Shared.cginc\n", ""),
        ("Shaders/B.shader", "@shader B\n@pass\n@include Shared.cginc\n", ""),
        ("Shaders/Shared.cginc", "\n@wrong\n", "/Shaders/Shared.cginc(2): error: '@wrong' is not understood here"),
        ("Shaders/Lost.shader", "@shader L\n@pass\n@include Lots.cginc\n", "Lost.shader(3): error: the included file 'Lots.cginc' was not found"),
        ("Shaders/Nameless.shader", "@pass", "Nameless.shader(1): error: the file has no @shader line"),
        ("Shaders/Marked.shader", "\uFEFF@shader M\n@pass\n@wrong\n", "Marked.shader(3): error: '@wrong'"),
        ("Things/Marked.mat", "\uFEFF{\n\"valeus\": 1}", "Marked.mat(2): error: there is no section"),
        ("Unknown/Notes.doc", "", "Notes.doc(1): error: nothing packs files of this kind"),
        ("StreamingAssets/Tables/Comma.json", "{\n \"1\": 5,,\n}", "Comma.json(2): error: "),
        ("StreamingAssets/Tables/Nil.json", "{\n \"1\": nil,\n \"2\": {}\n}", "Nil.json(2): error: 'nil' is an invalid"),
        ("StreamingAssets/Tables/Copied.json", "{\"1\": {\"a\": 1},\n\"2\": {\"a\": 1},\n\"1\": {}}", "Copied.json(3): error: there is another '1'"),
        ("StreamingAssets/Tables/Said.json", "{\"1\": {\n\"en\": \"{0} acorns}\"}}", "Said.json(2): error: 'en' has places for values, and a brace"),
        ("StreamingAssets/Empty.json", "", "Empty.json(1): error: the file is empty"),
        ("StreamingAssets/Settings.cfg", "{\n", "Settings.cfg(2): error: "),
        ("StreamingAssets/Global.cfg", "{\"envs\": {\"Android\": {\"China\": {\"dev\": {\"name\": \"d\"},\n\"cdn\": \"http://c\"}}}}",
            "Global.cfg(2): error: there is no 'prod' beside this 'cdn'"),
        ("StreamingAssets/A/Global.cfg", "{\"envs\": {\"Andriod\": {}}}", "A/Global.cfg(1): error: 'Andriod' is no platform or region"),
        ("StreamingAssets/B/Global.cfg", "{\"envs\": {\"China\": {\"current\": \"Prdo\",\n\"prod\": {\"name\": \"Prod\"}}}}",
            "B/Global.cfg(1): error: 'current' is 'Prdo', and no environment beside it has this name"),
        ("StreamingAssets/C/Global.cfg", "{\"envs\": {\"prod\": {\"name\": \"p\",\n\"webUrl\": \"\"}}}", "C/Global.cfg(2): error: 'prod' has no 'webUrl', only"),
        ("StreamingAssets/D/Global.cfg", "{\"envs\": {\"prod\": {}}}", "D/Global.cfg(1): error: 'prod' has no name"),
        ("StreamingAssets/Sound/Open.xml", "<Sounds>\n<Sound SFXName=\"A\"></Sounds>", "Open.xml(2): error: "),
        ("StreamingAssets/Sound/Loud.xml", "<Sounds>\n<Sound SFXName=\"A\">\n<Sample FileName=\"Sound/A.wav\" Volune=\"1\" /></Sound></Sounds>",
            "Loud.xml(3): error: there is no attribute 'Volune', only FileName, PlayType, Volume"),
        ("StreamingAssets/Sound/Lost.xml", "<Sounds FolderName=\"Assets/Resources\">\n<Sound SFXName=\"A\"><Sample FileName=\"Sound/A.wav\" /></Sound></Sounds>",
            "Lost.xml(2): error: there is no asset 'Assets/Resources/Sound/A.wav'"),
        ("StreamingAssets/Sound/Twice.xml", Sounds(Sound("Pling"), Sound("Plong"), Sound("pling")),
            "Twice.xml(4): error: there is another sound 'pling' before this one"),
        ("StreamingAssets/Sound/Many.xml", Sounds("<Sound SFXName=\"Most\">" + Samples(10), "</Sound><Sound SFXName=\"More\">", Samples(11), Samples(2) + "</Sound>"),
            "Many.xml(4): error: a sound has up to 10 samples"),
        ("StreamingAssets/Sound/Mine.xml", Sounds(Sound("A", "Mine/Pling.WAV")),
            "Mine.xml(2): error: 'Mine/Pling.WAV': the path has to begin with 'Sound/'"),
        ("StreamingAssets/Sound/Silent.xml", Sounds(Sound("A"), "<Sound SFXName=\"B\"><!-- later --></Sound>"),
            "Silent.xml(3): error: the sound before this has no samples"),
        ("StreamingAssets/Sound/Comma.xml", Sounds("<Sound SFXName=\"A\" MixType=\"Blend\"><S FileName=\"Sound/A.ogg\" Volume=\"0,8\" PlayType=\"Loop\" /></Sound>"),
            "Comma.xml(2): error: Volume=\"0,8\" should be a number"),
        ("Updates/notes/StreamingAssets/a.txt", "", "Updates/notes(1): error: the folder of an update has the number of its resource version"),
    ];

    readonly ContentFolder _content = new();

    public SlipTests() => TestHost.Get();

    public void Dispose() => _content.Dispose();

    /// <summary>
    /// The build must not stop at the first fault: it has to gather the messages of all files and
    /// throw them together, one to a line.
    /// </summary>
    [Fact]
    public void Each_slip_is_told_once_with_its_place_and_all_of_them_in_one_build()
    {
        // The mesh that Parts refers to. Without it the scenes would also complain about a missing
        // asset.
        _content.Write("Models/Rock.obj", Model);
        foreach (var (file, text, _) in s_slips) _content.Write(file, text);
        // Three rows hold only the options of a picture; these are the pictures, so that the
        // options are the only fault.
        foreach (string picture in (string[])["Dot", "Knob", "Pair"]) _content.WritePicture($"Pictures/{picture}.tga", 1, new Color32(1, 2, 3, 4));
        // Has to come after the loop, which writes the same file with the empty text of its row
        // and would otherwise leave it empty.
        _content.Write("Pictures/Cut.png", Convert.FromHexString("89504E470D0A1A0A0000000D49484452"));
        // Splitting like this relies on messages without line breaks; one that had any would count
        // as several.
        string[] answers = Assert.Throws<ContentException>(() => _content.Build()).Message.Split('\n');
        string[] expected = [.. s_slips.Select(static slip => slip.Answer).Where(static answer => answer != "")];
        // Fails if an answer is missing and also if it is told twice, as could happen with a file
        // that several others include.
        Assert.All(expected, wanted => Assert.Single(answers, answer => answer.Contains(wanted)));
        // Catches what no row expects, such as a second message that merely follows from the
        // first.
        Assert.Equal(expected.Length, answers.Length);
    }

    static string Sounds(params string[] lines) => $"<Sounds>\n{string.Join('\n', lines)}</Sounds>";

    /// <summary>
    /// The sounds made with the default file name no folder, and their rows expect no word about a
    /// missing asset; Lost.xml names a folder and is told of one.
    /// </summary>
    static string Sound(string name, string file = "Sound/A.wav") => $"<Sound SFXName=\"{name}\"><Sample FileName=\"{file}\" /></Sound>";

    /// <summary>
    /// The comment before each sample checks that only samples are counted: ten of them make twenty
    /// nodes, and the sound 'Most' still has to pass.
    /// </summary>
    static string Samples(int count) => string.Concat(Enumerable.Repeat("<!-- one --><Sample FileName=\"Sound/A.wav\" />", count));

    static string Scene(params string[] objects) => $"{{\"objects\": [\n{string.Join(",\n", objects.Select(static entry => entry.ReplaceLineEndings("")))}]}}";
}
