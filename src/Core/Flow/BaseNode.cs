using System;
using System.Collections.Generic;
using Engine;

namespace NodeGraph;

/// <summary>A step of a flow. It waits for an impulse, works for some ticks, and is then done until the flow starts anew.</summary>
public abstract class BaseNode
{
    public const string INPUT_PORT = "in";
    public const string OUTPUT_PORT = "out";

    static readonly List<PortData> s_defaultInputs = [new PortData(INPUT_PORT)];
    static readonly List<PortData> s_defaultOutputs = [new PortData(OUTPUT_PORT)];

    /// <summary>Unique in its graph; 0 or less until the editor has given one.</summary>
    public int id;
    /// <summary>Where the node lies in the editor.</summary>
    public Rect position;
    public readonly List<NodePort> inputPorts = [];
    public readonly List<NodePort> outputPorts = [];
    public string customName = "";

    protected bool m_active;
    protected bool m_done;

    public bool isDone => m_done;
    public bool isActive => m_active;

    public virtual List<PortData> inputPortIds => s_defaultInputs;
    public virtual List<PortData> outputPortIds => s_defaultOutputs;

    /// <summary>The title in the editor, with rich-text tags.</summary>
    public virtual string name =>
        string.IsNullOrEmpty(customName) ? GetType().Name
        : id <= 0 ? $"{customName} 【<color=#00ff00>New</color>】"
        : $"{customName} 【<color=#0088ff>{id}</color>】";

    internal bool IsBeingCollected { get; private set; }

    public virtual void OnBeforeSerialize() => OnSerialize();
    public virtual void OnAfterDeserialize() => Deserialize();

    public abstract void OnInit();
    public abstract void OnSerialize();
    public abstract void Deserialize();

    public void Init()
    {
        ClearFlags();
        OnInit();
    }

    public void Reset()
    {
        ClearFlags();
        InitPorts();
    }

    void ClearFlags() => m_active = m_done = false;

    /// <summary>Makes the ports anew, without links.</summary>
    public void InitPorts()
    {
        inputPorts.Clear();
        outputPorts.Clear();
        foreach (PortData port in inputPortIds) AddPort(NodePortType.Input, port);
        foreach (PortData port in outputPortIds) AddPort(NodePortType.Output, port);
    }

    public NodePort? AddPort(NodePortType type, PortData data)
    {
        if (PortsOf(type) is not { } ports) return null;
        var port = new NodePort(this, data);
        ports.Add(port);
        return port;
    }

    public NodePort? GetPort(NodePortType type, string portName)
    {
        if (PortsOf(type) is not { } ports) return null;
        foreach (NodePort port in ports)
        {
            if (port.portName == portName) return port;
        }
        return null;
    }

    List<NodePort>? PortsOf(NodePortType type) => type switch
    {
        NodePortType.Input => inputPorts,
        NodePortType.Output => outputPorts,
        _ => null,
    };

    /// <inheritdoc cref="NodePort.CollectConnectionNodes"/>
    public void CollectConnectionNodes(List<BaseNode> list)
    {
        IsBeingCollected = true;
        foreach (NodePort port in outputPorts) port.CollectConnectionNodes(list);
        IsBeingCollected = false;
    }

    // What a node of the game does wrong is logged here, and the flow goes on.

    /// <summary>True when the node has finished.</summary>
    protected virtual bool OnTick(float dt, FlowContext ctx) => true;

    protected virtual void OnFinished() { }

    protected virtual void OnImpulseInPort(string portName, FlowContext ctx)
    {
        if (GetPort(NodePortType.Input, portName) != null) m_active = true;
    }

    public void Active() => m_active = true;

    public void MarkDone()
    {
        m_done = true;
        try
        {
            OnFinished();
        }
        catch (Exception e)
        {
            Debug.LogException(e);
        }
    }

    /// <summary>True when the node has finished, now or before.</summary>
    public bool Tick(float dt, FlowContext ctx)
    {
        if (m_done) return true;
        try
        {
            if (!OnTick(dt, ctx)) return false;
        }
        catch (Exception e)
        {
            Debug.LogException(e);
            return false;
        }
        MarkDone();
        return true;
    }

    public void ImpulseInPort(string portName, FlowContext ctx)
    {
        if (m_done) return;
        try
        {
            OnImpulseInPort(portName, ctx);
        }
        catch (Exception e)
        {
            Debug.LogException(e);
        }
    }

    public void ImpulseOutPort(string portName, FlowContext ctx) => GetPort(NodePortType.Output, portName)?.Impulse(ctx);
}

/// <summary>Where the editor's creation menu offers a node, and under which title.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class NodeMenuAttribute(string path, string title) : Attribute
{
    public string menuPath { get; } = path;
    public string nodeTitle { get; } = title;
}
