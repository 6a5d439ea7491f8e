/*
 * Starts a flow: with no input ports it waits for no impulse, and its first tick wakes the nodes
 * linked to its output and finishes.
 */
using System.Collections.Generic;

namespace NodeGraph;

/// <summary>Where a flow starts.</summary>
public class EnterNode : BaseNode
{
    static readonly List<PortData> s_none = [];

    public override List<PortData> inputPortIds => s_none;

    public override void OnInit() { }
    public override void OnSerialize() { }
    public override void Deserialize() { }

    protected override bool OnTick(float dt, FlowContext ctx)
    {
        m_active = true;
        ImpulseOutPort(OUTPUT_PORT, ctx);
        return true;
    }
}
