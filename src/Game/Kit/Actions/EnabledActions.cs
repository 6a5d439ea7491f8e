using System;
using System.Collections.Generic;
using Engine;
using GOData;
using Morvek.Base;
using Morvek.Core;

namespace GOActions;

/// <summary>Does something each time its object appears.</summary>
public abstract class EnabledAction : Behaviour, ISpawnable
{
    /// <summary>How often it does so, each time the object comes out of its pool; below 0 without end.</summary>
    [Stored] int m_repeatTimes = -1;
    [Stored] bool m_enableInEditor;
    int _curRepeatTimes;

    /// <summary>Exceptions of listeners are logged.</summary>
    protected abstract void Run();

    public void OnDespawned() => _curRepeatTimes = m_repeatTimes;

    void Awake() => _curRepeatTimes = m_repeatTimes;

    void OnEnable()
    {
        // Nobody sees the copy from which a pool makes its objects.
        if (SpawnPool.currentPreloading || !m_enableInEditor && !Application.isPlaying || _curRepeatTimes == 0) return;
        if (_curRepeatTimes > 0) _curRepeatTimes--;
        Utils.PCall(Run);
    }
}

public sealed class GOA_ActiveCall : EnabledAction
{
    [Stored] EngineEvent? m_action;

    protected override void Run() => m_action?.Invoke();
}

public sealed class GOA_InitializationCall : EnabledAction
{
    [Stored] EngineEvent? m_action;

    protected override void Run() => m_action?.Invoke();
}

/// <summary>Each time its object appears, invokes one of two events, by whether a value is true.</summary>
public sealed class GOA_ActiveCallIf : EnabledAction
{
    [Stored] GOU_Data? m_testableValueSource;
    [Stored] bool m_reverse;
    [Stored] EngineEvent? m_then, m_else;

    public string sourceAsString => m_testableValueSource != null ? m_testableValueSource.GetValue().ToString() : "";

    protected override void Run()
    {
        if (m_testableValueSource == null) return;
        (IsTrue(m_testableValueSource.GetValue()) != m_reverse ? m_then : m_else)?.Invoke();
    }

    static bool IsTrue(SValue value) => value.Type switch
    {
        SValue.DataType.String => !string.IsNullOrEmpty(value.Get<string>()),
        SValue.DataType.EngineObject => value.Get<EngineObject>() != null,
        _ => value.GetBoolean(),
    };
}

public sealed class GOA_ActiveCallWithString : EnabledAction
{
    [Stored] GOU_Data? m_stringSource;
    [Stored] ZUVovadar.EngineEvent_String? m_targetMethod;

    public string? sourceString => m_stringSource != null ? m_stringSource.stringValue : "";

    protected override void Run()
    {
        if (m_stringSource != null) m_targetMethod?.Invoke(m_stringSource.stringValue!);
    }
}

/// <summary>Invokes each case whose label is the value's text, up to one with a break. A last case without a label is the default.</summary>
public sealed class GOA_SwitchCall : EnabledAction
{
    [Stored] GOU_Data? m_testableValueSource;
    [Stored] List<Case>? m_caseList;

    public sealed class Case
    {
        public string? label;
        public bool ignoreCase;
        public ZUVovadar.EngineEvent_String? action;
        public bool withBreak = true;

        internal bool Fits(string text) => string.Equals(label, text, ignoreCase ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal);
    }

    public string sourceAsString => m_testableValueSource != null ? m_testableValueSource.GetValue().ToString() : "";

    protected override void Run()
    {
        if (m_caseList is not { Count: > 0 }) return;
        string text = m_testableValueSource != null ? m_testableValueSource.GetValue().ToString(false) : "";
        for (int i = 0; i < m_caseList.Count - 1; i++)
        {
            if (m_caseList[i] is not { } tried || !tried.Fits(text)) continue;
            tried.action?.Invoke(tried.label!);
            if (tried.withBreak) return;
        }
        if (m_caseList[^1] is { } last && string.IsNullOrEmpty(last.label)) last.action?.Invoke("");
    }
}
