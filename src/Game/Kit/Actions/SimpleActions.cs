/*
 * Gives events small components to call: one passes the call on, two switch an object or a
 * behaviour, and one writes a message to the log. They work apart from each other. The two
 * switches share a pattern: the first switch notes the earlier state, OnDespawned puts it back if
 * the target belongs to the pooled object, and the note is dropped so that the next use starts
 * afresh.
 */
using System;
using System.Diagnostics;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace GOActions;

// To be called by events.

public sealed class GOA_SimpleAction : Behaviour
{
    [Stored] EngineEvent? m_targetMethod;

    /// <summary>Exceptions of listeners are swallowed.</summary>
    public void Invoke()
    {
        try
        {
            m_targetMethod?.Invoke();
        }
        catch (Exception) { }
    }
}

public interface GOA_ISetActive
{
    bool fallback { get; set; }
    GameObject? targetGameObject { get; set; }
}

public sealed class GOA_SetActive : Behaviour, GOA_ISetActive, ISpawnable
{
    [Stored] GameObject? m_gameObject;
    /// <summary>Whether the component's own object is switched when there is no other.</summary>
    [Stored] bool m_fallback;
    /// <summary>What was switched first, and how it was before.</summary>
    (GameObject Switched, bool WasActive)? _before;

    public bool fallback { get => m_fallback; set => m_fallback = value; }
    public GameObject? targetGameObject { get => m_gameObject; set => m_gameObject = value; }

    /// <summary>
    /// Null without a set object and with m_fallback off; SetActive then does nothing.
    /// </summary>
    GameObject? Target => m_gameObject != null ? m_gameObject : m_fallback ? gameObject : null;

    public void SetActive() => SetActive(true);
    public void SetInactive() => SetActive(false);

    public void SetActive(bool enable)
    {
        if (Target is not { } target || target.activeSelf == enable) return;
        // Only the first real change is noted. An object that starts inactive and is switched on,
        // off and on again keeps the note false, so OnDespawned switches it off.
        _before ??= (target, target.activeSelf);
        target.SetActive(enable);
    }

    /// <summary>The next user of a pooled object finds its parts as the template has them. Other things of the scene stay as they are.</summary>
    public void OnDespawned()
    {
        // Without a current pool HasPart isn't asked, the comparison with true fails, and nothing
        // is put back.
        if (_before is var (switched, wasActive) && switched != null && SpawnPool.currentPrefabPool?.HasPart(switched.transform) == true)
            switched.SetActive(wasActive);
        _before = null;
    }
}

public sealed class GOA_SetEnable : Behaviour, ISpawnable
{
    [Stored] Behaviour? m_behaviour;
    bool? _wasEnabled;

    public void SetEnable() => SetEnable(true);
    public void SetDisable() => SetEnable(false);

    public void SetEnable(bool enable)
    {
        if (m_behaviour == null) return;
        _wasEnabled ??= m_behaviour.enabled;
        m_behaviour.enabled = enable;
    }

    /// <inheritdoc cref="GOA_SetActive.OnDespawned"/>
    public void OnDespawned()
    {
        // A behaviour on this same object is put back even without a current pool; one elsewhere
        // must be a part of it.
        if (_wasEnabled is { } own && m_behaviour != null
            && (m_behaviour.transform == transform || SpawnPool.currentPrefabPool?.HasPart(m_behaviour.transform) == true)) m_behaviour.enabled = own;
        _wasEnabled = null;
    }
}

public sealed class GOA_LogMessage : Behaviour
{
    [Stored] LogType m_logType = LogType.Log;
    [Stored] bool m_noStacktrace, m_toFile, m_debugOnly, m_editorOnly, m_breakPoint, m_pauseEditor;

    public void Log(string? message)
    {
        // An empty message still passes; only null is dropped.
        if (message == null || m_debugOnly && !UDebug.enabled || m_editorOnly && !EngineUtils.isEditor) return;
        // The file takes the place of the direct Engine.Debug call. On either way LogType.Assert
        // writes nothing, yet the break below is still reached.
        if (m_toFile) WriteToFile(message);
        else if (m_logType == LogType.Exception) Engine.Debug.LogException(new Exception(message));
        else if (m_logType != LogType.Assert) Engine.Debug.LogFormat(m_logType, m_noStacktrace ? LogOption.NoStacktrace : LogOption.None, "{0}", message);
        if (m_breakPoint && Debugger.IsAttached) Debugger.Break();
    }

    void WriteToFile(string message)
    {
        // Lives until the method returns, so it covers the write below.
        using var scope = new ULogFile.EnableStackTraceScope(m_logType, !m_noStacktrace);
        switch (m_logType)
        {
            case LogType.Error: ULogFile.Shared.instance.LogError("{0}", message); break;
            case LogType.Warning: ULogFile.Shared.instance.LogWarning("{0}", message); break;
            case LogType.Log: ULogFile.Shared.instance.Log("{0}", message); break;
            case LogType.Exception: ULogFile.Shared.instance.LogException(new Exception(message)); break;
        }
    }
}
