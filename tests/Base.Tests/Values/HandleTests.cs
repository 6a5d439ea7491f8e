/*
 * Checks ids, handles and values that refer to objects, and above all what they read once the
 * object's use has ended. A pooled Dataset ends its use with Dispose, a component with the
 * destruction of its GameObject. The pool tests depend on FromPool giving back the very object
 * that was disposed just before, so that an old handle or value meets an object already serving
 * someone else.
 */
using System.Linq;
using System.Threading;
using Engine;

namespace Morvek.Base.Tests.Values;

public class HandleTests
{
    [Fact]
    public void Ids_count_up_on_all_threads()
    {
        // Each thread fills its own row, so the array needs no lock and only the generator is
        // contended.
        var ids = new ID64[4, 1000];
        var generator = new ID64Generator();
        Thread[] threads = [.. Enumerable.Range(0, 4).Select(t => new Thread(() =>
        {
            for (int i = 0; i < 1000; i++) ids[t, i] = generator.GenerateUUID();
        }))];
        foreach (Thread thread in threads) thread.Start();
        foreach (Thread thread in threads) thread.Join();
        // Sorted, the ids must be exactly 1 to 4000: a lost update would show as a duplicate, a
        // skipped number as a gap.
        Assert.Equal(Enumerable.Range(1, 4000).Select(i => (long)i), ids.Cast<ID64>().Select(id => id.Value).Order());
    }

    [Fact]
    public void Ids_print_as_hex_and_equal_only_their_own_type()
    {
        Assert.Equal(("ID32: ff", "ID32: 0", "ID64: ffffffffffffffff"), ($"{new ID32(255)}", $"{ID32.Zero}", $"{new ID64(-1)}"));
        Assert.True(new ID32(5).Equals((object)new ID32(5)) && !new ID32(5).Equals((object)5) && !new ID32(5).Equals((object)new ID64(5)));
        // Both 32-bit halves of this value are 1, and folding them with XOR gives 1 ^ 1 = 0.
        Assert.Equal(0, new ID64((1L << 32) + 1).GetHashCode());
    }

    [Fact]
    public void Handle_ends_with_the_use_of_its_object()
    {
        Dataset first = Dataset.FromPool(Dataset.Type.Default);
        HandleRef<Dataset> handle = first, same = first, kept = handle;
        Assert.True(handle && handle == same && handle.GetHashCode() == same.GetHashCode() && handle != HandleRef<Dataset>.Null);

        first.Dispose();
        Assert.True(handle.IsNull() && !((HandleRef<Dataset>)first));
        Dataset second = Dataset.FromPool(Dataset.Type.Default);
        Assert.Same(first, second);
        // The object is in use again as second, yet the copy taken during its first use must stay
        // dead and equal to Null.
        Assert.True(!kept && kept == HandleRef<Dataset>.Null && kept.GetHashCode() == 0 && kept.ToString() == "null");
        second.Dispose();
    }

    [Fact]
    public void Objects_made_directly_stay_reachable()
    {
        var set = new Dataset();
        HandleRef<Dataset> handle = set;
        set.Dispose();
        // A Dataset made with new is not handed to a second user, so its handle still resolves
        // after Dispose.
        Assert.Same(set, handle.refvalue);
    }

    sealed class Node : Component, IRefable
    {
        public ID64 GetRefID() => 7;
    }

    [Fact]
    public void Destroyed_component_reads_as_none()
    {
        TestHost.Get();
        var owner = new GameObject("owner");
        Node node = owner.AddComponent<Node>();
        HandleRef<Node> handle = node;
        SValue value = default;
        value.Set(node);
        Assert.True(handle && value.Get<Node>() == node);
        EngineObject.DestroyImmediate(owner);
        Assert.True(handle.IsNull() && value.Get<Node>() is null && !value.IsTypeOf<Node>());
    }

    [Fact]
    public void Value_lets_go_of_a_recycled_object()
    {
        Dataset set = Dataset.FromPool(Dataset.Type.Array);
        SValue value = SValue.Ctor(set.MakeRef()), asObject = default;
        asObject.Set<object>(set);
        // Set<object> stores the static type, so reading it back as Dataset gives null although
        // the object is one.
        Assert.Equal((set, null, set), (value.Get<Dataset>(), asObject.Get<Dataset>(), asObject.Get<object>()));

        set.Dispose();
        Dataset next = Dataset.FromPool(Dataset.Type.Array);
        next.Add(1);
        Assert.Null(value.Get<Dataset>());
        // The value keeps its kind after the object has gone, but its raw bytes read as zero.
        Assert.Equal((SValue.DataType.Dataset, 0L), (value.Type, value.GetRawData()._Int64));
        value.Set(set.MakeRef());
        SValue stale = value;
        next.Dispose();
        set = Dataset.FromPool(Dataset.Type.Array).Add(5);
        // The stale copy refers to the earlier use. Resetting it must not release the object for
        // its present user, whose one element has to survive.
        stale.Reset();
        Assert.Equal((1, false), (set.GetArrayCount(), stale.HasValue));
        set.Dispose();
    }
}
