/*
 * Reads JSON object documents into object trees and checks what arrives in them. Each test goes
 * through Read, which parses the bytes, builds the tree and only then fills in the fields. The
 * nested types are the ones the large template names: Plant gathers many kinds of field, and its
 * callbacks write to the static log of Recorder, which has to be emptied before the reading so
 * that older notes do not count.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Text;

namespace Engine.Tests.Objects;

public sealed class DocumentTests
{
    sealed class Assets : IAssetResolver
    {
        internal readonly Paint Paint = DataAsset.Create<Paint>();

        /// <summary>
        /// Only the pair "paints" and "red" leads to the asset; another pair gives null.
        /// </summary>
        public EngineObject? Resolve(string assetId, string part) => (assetId, part) == ("paints", "red") ? Paint : null;
    }

    /// <summary>
    /// The leaf stands before its parent and the ids mix numbers with strings, so neither order nor
    /// kind of id may matter. 9007199254740993 is 2^53 + 1, which a double cannot hold, so a detour
    /// through double would show up in Big.
    /// </summary>
    const string Template = """
        {"id": "t1", "objects": [
          {"id": 2, "parent": "root", "name": "Leaf", "active": false, "components": []},
          {"id": "root", "parent": null, "name": "Tree", "active": true, "layer": 8, "tag": "Player", "components": [
            {"id": "pose", "type": "Engine.Transform, Engine", "f": {"localPosition": [1, 2, 3], "localScale": [2, 2, 2]}},
            {"id": 5, "type": "Engine.Tests.Objects.DocumentTests+Plant, Engine.Tests", "on": false, "f": {
              "Leaf": {"o": 2}, "LeafPlace": {"o": 2}, "Paint": {"a": "paints", "p": "red"}, "Big": 9007199254740993, "Size": 2.5, "Kind": 2,
              "Tint": [0, 0.5, 1, 1], "Maybe": 4, "Names": ["a", null],
              "Spots": [{"o": 2}, {"o": 77}, {"o": "root"}], "NoSuchField": {"x": [1]}, "Broken": "text",
              "Nested": {"Count": 3}, "Label": null, "Remark": null, "Unset": null,
              "Fixed": {"t": "Engine.Tests.Objects.DocumentTests+Flower, Engine.Tests", "Name": "z", "Petals": 5},
              "Parts": [{"Name": "x"}, {"t": "Engine.Tests.Objects.DocumentTests+Flower, Engine.Tests", "Name": "y", "Petals": 5}],
              "Curve": {"keys": [[0, 1], [1, 3, 0, 0]], "post": 2}}}
          ]}
        ]}
        """;

    [Fact]
    public void A_template_has_its_fields_and_references_but_never_wakes()
    {
        Recorder.Take();
        TestHost.Get();
        var assets = new Assets();
        string log = "";
        void Listen(string message, string stack, LogType type) => log += message;
        // Listens only while the document is read, so the log holds the faults of this reading
        // alone.
        Application.logMessageReceived += Listen;
        GameObject tree = Read(Template, assets);
        Application.logMessageReceived -= Listen;
        Assert.Contains("tree.prefab was read with faults:", log);
        // Petals is unknown just once: Fixed stays the Part it was made as, although the document
        // asks for a Flower, while the second of Parts does become a Flower and takes the value.
        Assert.Equal(
            ["Plant has no field 'NoSuchField'", "Part has no field 'Petals'"],
            log.Split(Environment.NewLine).Where(static line => line.Contains("has no field")));
        var plant = tree.GetComponent<Plant>()!;

        Assert.Equal(("Tree", 8, "Player", new Vector3(1, 2, 3), false), (tree.name, tree.layer, tree.tag, tree.transform.position, plant.enabled));
        Assert.Equal((9007199254740993, 2.5f, Kind.Tall, 4), (plant.Big, plant.Size, plant.Kind, plant.Maybe));
        // A text does not fit the int Broken, so its initial 7 stays.
        Assert.Equal((7, 3, new Color(0, 0.5f, 1, 1)), (plant.Broken, plant.Nested.Count, plant.Tint));
        Assert.Equal(["a", null], plant.Names);
        // Both are null in the document. Label, declared without a question mark, keeps its
        // initial text; Remark, declared nullable, loses it.
        Assert.Equal(("label", null), (plant.Label, plant.Remark));
        Assert.DoesNotContain("Unset", log);
        // The unknown id 77 leaves a null in its place, so the elements after it do not move up.
        Assert.Equal([plant.LeafPlace, null, tree.transform], plant.Spots);
        Assert.Contains("Plant.Spots: element 1: nothing has the id 77", log);
        Assert.Equal(("y", 5), (plant.Parts[1].Name, ((Flower)plant.Parts[1]).Petals));
        Assert.Equal((typeof(Part), "z"), (plant.Fixed.GetType(), plant.Fixed.Name));
        // Half way between the keys with the values 1 and 3 the curve gives 2.
        Assert.Equal(2, plant.Curve.Evaluate(0.5f));
        Assert.Same(assets.Paint, plant.Paint);
        Assert.Same(tree.transform.GetChild(0).gameObject, plant.Leaf);
        Assert.Same(plant.Leaf!.transform, plant.LeafPlace);

        // The template is switched on itself but belongs to no scene, so it does not count as
        // active in a hierarchy and Find does not see it.
        Assert.Equal(("", 0, false, true), (tree.scene.name, tree.scene.rootCount, tree.activeInHierarchy, tree.activeSelf));
        Assert.Null(GameObject.Find("Tree"));
        Assert.Equal("Plant.loaded", Recorder.Take());

        // A copy of the template does wake, after its fields are loaded, even though Plant is
        // switched off. References inside the tree lead to the copy's own leaf, not to that of the
        // template.
        GameObject copy = EngineObject.Instantiate(tree);
        Assert.Equal("Plant.loaded Plant.Awake", Recorder.Take());
        Assert.Same(copy.transform.GetChild(0), copy.GetComponent<Plant>()!.LeafPlace);
        EngineObject.DestroyImmediate(copy);
    }

    /// <summary>
    /// In the first two cases an unknown parent makes A the root and a circle of parents is opened
    /// at A. In the third, C hangs on A, the first of the two with id 1; the 7 is passed over, B
    /// and the object without a usable name end up below A as well, and the empty name leaves the
    /// space at the end. In the last, values of the wrong shape leave position and scale at their
    /// defaults.
    /// </summary>
    [Theory]
    [InlineData("""{"objects": [{"name": "A", "parent": "nobody"}]}""", "A")]
    [InlineData("""{"objects": [{"id": 1, "name": "A", "parent": 2}, {"id": 2, "name": "B", "parent": 1}]}""", "A B")]
    [InlineData("""
        {"objects": [{"id": 1, "name": "A"}, {"id": 1, "name": "B"}, {"id": 3, "name": "C", "parent": 1}, 7,
                     {"name": 5, "layer": "x", "tag": {}, "components": 3}]}
        """, "A C B ")]
    [InlineData("""
        {"objects": [{"id": 1, "name": "A", "components": [
          {"type": "No.Such, Module"}, 5, {"type": "System.IO.FileInfo, System.Runtime"},
          {"type": "Engine.Transform, Engine", "f": {"localPosition": [1, 2], "localScale": 2}}]}]}
        """, "A")]
    public void Faults_inside_a_document_cost_only_what_is_broken(string json, string names)
    {
        GameObject root = Read(json, null);
        Assert.Equal(names, string.Join(' ', root.GetComponentsInChildren<Transform>(true).Select(part => part.name)));
        Assert.Equal((Vector3.zero, Vector3.one), (root.transform.position, root.transform.localScale));
    }

    [Fact]
    public void Endless_chains_of_parents_are_cut()
    {
        var json = new StringBuilder("""{"objects": [{"id": 0, "name": "0"}""");
        // Each object hangs on the one before: i = 1 adds id 1 with parent 0. The doubled dollar
        // sign lets single braces stand for themselves.
        for (int i = 1; i < 20_000; i++) json.Append($$""", {"id": {{i}}, "parent": {{i - 1}}, "name": "{{i}}"}""");
        GameObject root = Read(json.Append("]}").ToString(), null);
        // Checks that no object is lost and that so long a chain can be read and walked through;
        // how deep the tree ends up is not looked at.
        Assert.Equal(20_000, root.GetComponentsInChildren<Transform>(true).Length);
    }

    [Fact]
    public void What_components_require_is_there_even_when_the_document_leaves_it_out()
    {
        GameObject root =
            Read("""{"objects": [{"name": "A", "components": [{"id": 1, "type": "Engine.Transform, Engine"}, {"type": "Engine.Canvas, Engine"}]}]}""", null);
        // The document names a plain Transform, yet Canvas brings a RectTransform in its place,
        // still first in the list, and a CanvasRenderer that the document does not mention.
        Assert.Equal(["RectTransform", "Canvas", "CanvasRenderer"], root.GetComponents<Component>().Select(part => part.GetType().Name));
    }

    /// <summary>
    /// Empty text, an array at the top, an empty list of objects and text that breaks off. The
    /// message must carry the name that Read hands to Parse.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("[]")]
    [InlineData("""{"objects": []}""")]
    [InlineData("""{"objects": [{"name": "A" """)]
    public void A_document_without_content_is_refused_by_name(string json) =>
        Assert.Contains("tree.prefab", Assert.Throws<DocumentException>(() => Read(json, null)).Message);

    /// <summary>
    /// Fill returns nothing here: it works on the tree that CreateTemplate has already handed out,
    /// so the root must not be looked at before Fill is done.
    /// </summary>
    static GameObject Read(string json, IAssetResolver? assets)
    {
        ObjectDocument document = ObjectDocument.Parse(Encoding.UTF8.GetBytes(json), "tree.prefab");
        GameObject root = document.CreateTemplate();
        document.Fill(assets);
        return root;
    }

    /// <summary>
    /// The document gives the number, so the order counts: 2 is Tall.
    /// </summary>
    enum Kind { Small, Wide, Tall }
    sealed class Paint : DataAsset;
    class Part { public string Name = ""; }
    sealed class Flower : Part { public int Petals; }
    struct Inner { public int Count; }

    /// <summary>
    /// The initial values differ from those in the template, so a test can tell a field that was
    /// read from one that was left alone.
    /// </summary>
    sealed class Plant : Recorder
    {
        public GameObject? Leaf;
        public Transform? LeafPlace;
        public Paint? Paint;
        public Paint Unset = null!;
        public long Big;
        public float Size = 1;
        public Kind Kind;
        public Color Tint;
        public int? Maybe;
        public string?[] Names = [];
        public List<Transform?> Spots = [];
        public int Broken = 7;
        public Inner Nested;
        public string Label = "label";
        /// <summary>
        /// The attribute goes to the backing field, which is how a property with a private setter
        /// takes part in the reading.
        /// </summary>
        [field: Stored] internal string? Remark { get; private set; } = "remark";
        /// <summary>A document cannot make another object of it.</summary>
        [Stored] public readonly Part Fixed = new();
        public List<Part> Parts = [];
        public AnimationCurve Curve = new();

        void OnAfterDeserialize() => Note("loaded");
        void Awake() => Note("Awake");
    }
}
