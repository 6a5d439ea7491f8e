/*
 * Checks that instantiating a component copies its serialized map too: a key that points at the
 * component's own object is redirected to the clone, while a key outside it stays the same.
 */
using System.Linq;
using Engine;
using Morvek.Base;

namespace Morvek.Tests.Collections;

public class StoredMapTests
{
    sealed class Counts : EngineSerializedDictionary<GameObject, int>;

    sealed class Counter : Behaviour
    {
        public Counts Counts = [];
    }

    [Fact]
    public void Entries_of_a_map_come_along_with_a_copy()
    {
        TestHost.Get();
        var counter = new GameObject("counter").AddComponent<Counter>();
        var other = new GameObject("other");
        counter.Counts[counter.gameObject] = 1;
        counter.Counts[other] = 2;
        Counter copy = EngineObject.Instantiate(counter);
        // The source is emptied before the comparison, so a map shared with the clone would fail
        // here.
        counter.Counts.Clear();
        Assert.Equal([(copy.gameObject, 1), (other, 2)], copy.Counts.Select(entry => (entry.Key, entry.Value)));
        foreach (GameObject used in new[] { counter.gameObject, copy.gameObject, other }) EngineObject.DestroyImmediate(used);
    }
}
