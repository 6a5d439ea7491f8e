/*
 * Checks how a flow runs a graph of nodes tick by tick, and how a graph is stored and copied. Run
 * builds a graph from a short text of links, sends it through JSON, then calls Init with the enter
 * node and Start; from there each Tick moves the flow on. Step nodes count their work and
 * CountingFlow counts the ends, and the tests compare these counts. The nodes to look at are those
 * that Run returns, not the ones passed in.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using NodeGraph;

namespace Morvek.Tests.Flow;

public sealed class FlowTests : IDisposable
{
    readonly TestObjects _objects = new();
    readonly CountingFlow _flow = new();

    public void Dispose() => _objects.Dispose();

    [Fact]
    public void A_flow_ends_when_its_last_node_has_finished()
    {
        Dictionary<int, BaseNode> nodes = Run("1 out 2, 2 out_1 3, 2 out_2 4",
            new EnterNode { id = 1 }, new ParallelNode { id = 2 }, new Step { id = 3, Ticks = 2 }, new Step { id = 4 });
        Step slow = (Step)nodes[3], quick = (Step)nodes[4];
        // The enter node takes tick 1 and the parallel node tick 2. Both steps begin at tick 3,
        // where quick is done; slow needs a second tick, so the flow ends at tick 4 and not again
        // at tick 5.
        for (int tick = 1; tick <= 5; tick++)
        {
            _flow.Tick(0.1f);
            Assert.Equal((tick, tick >= 3, tick >= 4, tick >= 4 ? 1 : 0), (tick, quick.isDone, slow.isDone, _flow.Ends));
        }
        // Once for itself and once with the flow.
        Assert.Equal((2, 2), (slow.Finishes, quick.Finishes));

        // Restart clears isDone but not Worked, which is the test's own count. slow therefore goes
        // from 2 to 3 and is done at its first tick of the second run.
        _flow.Restart();
        Assert.False(slow.isDone);
        for (int tick = 1; tick <= 4; tick++) _flow.Tick(0.1f);
        Assert.Equal(2, _flow.Ends);
    }

    [Fact]
    public void A_node_that_is_reached_on_two_ways_works_once()
    {
        var nodes = Run("1 out 2, 2 out_1 3, 2 out_2 3", new EnterNode { id = 1 }, new ParallelNode { id = 2 }, new Step { id = 3, Ticks = 2 });
        for (int tick = 1; tick <= 4; tick++) _flow.Tick(0.1f);
        // Two arrivals in the same tick still give one unit of work a tick: Worked is 2, as Ticks
        // asks.
        Assert.Equal((2, 1), (((Step)nodes[3]).Worked, _flow.Ends));
    }

    /// <summary>As many ways as there are grains of sand, if each were walked.</summary>
    [Fact]
    public void Choices_that_come_together_again_and_again_cost_no_time()
    {
        var nodes = new List<BaseNode> { new EnterNode { id = 1 } };
        string links = "1 out 2";
        // Sixty forks in a row, each leading to the next both directly and through a step, make 2
        // to the power of 60 ways.
        for (int id = 2; id < 122; id += 2)
        {
            nodes.Add(new ParallelNode { id = id });
            nodes.Add(new Step { id = id + 1 });
            links += $", {id} out_1 {id + 1}, {id} out_2 {id + 2}, {id + 1} out {id + 2}";
        }
        nodes.Add(new Step { id = 122 });
        Dictionary<int, BaseNode> run = Run(links, [.. nodes]);
        // The longest way has 122 nodes, so 130 ticks are enough.
        for (int tick = 1; tick <= 130; tick++) _flow.Tick(0.1f);
        Assert.Equal((1, 1), (((Step)run[122]).Worked, _flow.Ends));
    }

    [Fact]
    public void A_failing_node_is_tried_again_and_stops_no_other()
    {
        // Node 2 throws at tick 2 with Worked at 1, is ticked again at tick 3 and is done with
        // Worked at 2. Node 3 finishes in tick 2 all the same.
        var nodes = Run("1 out 2, 1 out 3", new EnterNode { id = 1 }, new Step { id = 2, FailsAt = 1, Ticks = 2 }, new Step { id = 3 });
        for (int tick = 1; tick <= 3; tick++) _flow.Tick(0.1f);
        Assert.Equal((true, true, 1), (nodes[2].isDone, nodes[3].isDone, _flow.Ends));
    }

    [Fact]
    public void Links_in_a_circle_are_run_through_once()
    {
        var nodes = Run("1 out 2, 2 out 3, 3 out 2", new EnterNode { id = 1 }, new Step { id = 2 }, new Step { id = 3 });
        for (int tick = 1; tick <= 5; tick++) _flow.Tick(0.1f);
        // The link from 3 back to 2 reaches a node that is done already, which neither wakes it
        // nor keeps the flow from ending.
        Assert.Equal((1, 1, 1), (((Step)nodes[2]).Worked, ((Step)nodes[3]).Worked, _flow.Ends));
    }

    [Fact]
    public void A_node_may_start_the_flow_anew()
    {
        var nodes = Run("1 out 2", new EnterNode { id = 1 }, new Step { id = 2, Action = flow => flow.Restart() });
        for (int tick = 1; tick <= 6; tick++) _flow.Tick(0.1f);
        // Each run takes two ticks, one for the enter node and one for the step, which makes three
        // runs in six ticks. The step reports that it is done right after Restart, but that must
        // not end the new run.
        Assert.Equal((3, 0), (((Step)nodes[2]).Worked, _flow.Ends));
    }

    [Fact]
    public void A_flow_that_is_stopped_stays_so_whatever_its_nodes_want_at_their_end()
    {
        var step = (Step)Run("1 out 2", new EnterNode { id = 1 }, new Step { id = 2, Ticks = 9 })[2];
        // Stop finishes the running node, whose OnFinished then calls Restart. If that took hold,
        // the three ticks after Stop would raise Worked above 2.
        step.AtEnd = _flow.Restart;
        for (int tick = 1; tick <= 3; tick++) _flow.Tick(0.1f);
        _flow.Stop();
        for (int tick = 1; tick <= 3; tick++) _flow.Tick(0.1f);
        Assert.Equal((2, 1), (step.Worked, _flow.Ends));
    }

    [Fact]
    public void A_node_may_end_the_flow_with_itself()
    {
        var nodes = Run("1 out 2, 1 out 3", new EnterNode { id = 1 }, new Step { id = 2, Ticks = 2 }, new Step { id = 3, Ticks = 9 });
        ((Step)nodes[2]).AtEnd = _flow.Stop;
        for (int tick = 1; tick <= 6; tick++) _flow.Tick(0.1f);
        // Node 3 is far from its 9 ticks, but Stop marks it done as well, and the flow counts one
        // end although Stop is called from within a tick.
        Assert.Equal((true, 1), (nodes[3].isDone, _flow.Ends));
    }

    [Fact]
    public void Ticks_leave_no_garbage()
    {
        Run("1 out 2, 2 out_1 3, 2 out_2 4",
            new EnterNode { id = 1 }, new ParallelNode { id = 2 }, new Step { id = 3, Ticks = 50 }, new Step { id = 4, Ticks = 100 });
        // These ticks let lists and compiled code settle before the count begins. Node 3 finishes
        // at tick 52, within the measured ticks 11 to 70, while node 4 keeps the flow from ending.
        for (int tick = 1; tick <= 10; tick++) _flow.Tick(0.1f);
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int tick = 1; tick <= 60; tick++) _flow.Tick(0.1f);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    [Fact]
    public void A_stored_graph_keeps_its_nodes_and_the_links_that_fit()
    {
        // Only the first link fits: node 2 has no port "sideways", and there is no node 9. Links
        // that don't fit are dropped without an error.
        var graph = Load("1 out 2, 2 sideways 1, 2 out 9", new EnterNode { id = 1 }, new Step { id = 2, Ticks = 7, customName = "walk" });
        Assert.Same(graph.nodes[0], graph.enterNode);
        Assert.Equal(("walk 【<color=#0088ff>2</color>】", 7), (graph.nodes[1].name, ((Step)graph.nodes[1]).Ticks));
        Assert.Same(graph.nodes[1], Assert.Single(graph.enterNode!.outputPorts[0].connections).owner);
        Assert.Empty(graph.nodes[1].outputPorts[0].connections);

        // With the object that it lies on.
        var owner = _objects.Add<GraphComponent>();
        RecordJson.ReadInto(RecordJson.Write(graph), owner.graph);
        GraphComponent copy = EngineObject.Instantiate(owner)!;
        Assert.NotSame(owner.graph.nodes[1], copy.graph.nodes[1]);
        // The links of the copy must lead to its own nodes; otherwise running it would change the
        // nodes of the original.
        Assert.Same(copy.graph.nodes[1], copy.graph.enterNode!.outputPorts[0].connections[0].owner);
        EngineObject.DestroyImmediate(copy.gameObject);
    }

    Dictionary<int, BaseNode> Run(string links, params BaseNode[] nodes)
    {
        GraphData graph = Load(links, nodes);
        _flow.Init(graph.enterNode!);
        _flow.Start();
        return graph.nodes.ToDictionary(node => node.id);
    }

    /// <summary>A link reads "from port to", always into the port "in".</summary>
    static GraphData Load(string links, params BaseNode[] nodes)
    {
        var graph = new GraphData();
        graph.nodes.AddRange(nodes);
        string connections = string.Join(',', links.Split(", ").Select(link => link.Split(' ')).Select(link =>
            $$"""{"outputNodeId": {{link[0]}}, "outputPortName": "{{link[1]}}", "inputNodeId": {{link[2]}}, "inputPortName": "in"}"""));
        // The links are put in as text, in place of the empty list that a graph without
        // connections is written with. If that spelling changed, the replacement would find
        // nothing and the graph would have no links.
        string stored = RecordJson.Write(graph).Replace("\"m_connections\":[]", $"\"m_connections\":[{connections}]");
        GraphData read = RecordJson.Read<GraphData>(stored);
        // What only a test knows of its nodes.
        foreach (var (step, source) in read.nodes.Zip(nodes)) (step as Step)?.Action = (source as Step)?.Action;
        return read;
    }

    sealed class CountingFlow : BaseFlow
    {
        internal int Ends;
        protected override void OnFlowFinised() => Ends++;
    }

    sealed class Step : BaseNode
    {
        public int Ticks = 1;
        public int FailsAt;
        internal Action<BaseFlow>? Action;
        /// <summary>
        /// Load carries over Action only, so this has to be set on a node that Run returned.
        /// </summary>
        internal Action? AtEnd;
        internal int Worked, Finishes;

        public override void OnInit() { }
        public override void OnSerialize() { }
        public override void Deserialize() { }

        protected override void OnFinished()
        {
            Finishes++;
            AtEnd?.Invoke();
        }

        /// <summary>
        /// Worked goes up before the throw, so a failure at FailsAt happens once and the next try
        /// gets past it. FailsAt = 0 never fails, since the first count is 1. The impulse must be
        /// sent before true is returned, as it is what starts the nodes behind this one.
        /// </summary>
        protected override bool OnTick(float dt, FlowContext ctx)
        {
            if (++Worked == FailsAt) throw new InvalidOperationException("on purpose");
            Action?.Invoke(ctx.flow);
            if (Worked < Ticks) return false;
            ImpulseOutPort(OUTPUT_PORT, ctx);
            return true;
        }
    }
}
