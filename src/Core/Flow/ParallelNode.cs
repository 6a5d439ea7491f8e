/*
 * Passes one impulse on through all its output ports in a single tick and then finishes; ticked
 * before an impulse has come, it does nothing and stays unfinished.
 */
using System.Collections.Generic;
using Engine;

namespace NodeGraph;

/// <summary>Goes on in several directions at once.</summary>
public class ParallelNode : BaseNode
{
    [Stored] readonly List<int> m_dynamicIds = [1, 2];
    [NotStored] public List<PortData> dynamicOutport = [new PortData("out_1"), new PortData("out_2")];

    public override List<PortData> outputPortIds => dynamicOutport;

    public override void OnInit() { }
    public override void OnSerialize() { }
    /// <summary>
    /// Must run before InitPorts, which makes the ports from this list; ids 1 and 2 give "out_1"
    /// and "out_2".
    /// </summary>
    public override void Deserialize() => dynamicOutport = m_dynamicIds.ConvertAll(static id => new PortData($"out_{id}"));

    protected override bool OnTick(float dt, FlowContext ctx)
    {
        if (!m_active) return false;
        foreach (PortData port in dynamicOutport) ImpulseOutPort(port.name, ctx);
        return true;
    }
}
