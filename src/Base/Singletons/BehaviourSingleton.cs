using System;
using System.Globalization;
using Engine;

namespace Morvek.Base;

/// <summary>
/// A component of which there is one. Made when first used, below the program root, or taken from a scene: one of the first scene stays, one of a place
/// goes with it.
/// </summary>
public abstract class BehaviourSingleton<T> : Behaviour where T : BehaviourSingleton<T>
{
    static T? s_sharedInstance;

    [Stored] string _createDate = "";
    [Stored] string _lastAwakeDate = "";
    [Stored] string _createLevelPath = "";
    bool _manually;

    static bool IsTooLate => BehaviourSingletonSaver._hasQuit && Application.isPlaying;

    public static bool valid => s_sharedInstance != null;

    public static T? sharedInstance
    {
        get
        {
            if (s_sharedInstance != null || IsTooLate) return s_sharedInstance;
            if (Application.isUnloading) return null;
            ULogFile.Shared.instance.Log("Initialize BehaviourSingleton '{0}'...", typeof(T).Name);
            s_sharedInstance = FindObjectOfType<T>();
            if (s_sharedInstance == null) AddNew();
            if (s_sharedInstance != null) Adopt(s_sharedInstance);
            return s_sharedInstance;
        }
    }

    public static T? Create() => sharedInstance;

    /// <summary>Finds one that a scene holds, but makes none.</summary>
    public static bool TryGet(out T? instance)
    {
        if (s_sharedInstance == null && !IsTooLate)
        {
            ULogFile.Shared.instance.Log("TryGet BehaviourSingleton '{0}'...", typeof(T).Name);
            s_sharedInstance = FindObjectOfType<T>();
            if (s_sharedInstance != null)
            {
                s_sharedInstance.NameObject();
                Adopt(s_sharedInstance);
            }
        }
        instance = s_sharedInstance;
        return instance != null;
    }

    public static void Destroy()
    {
        if (s_sharedInstance != null)
        {
            BehaviourSingletonSaver.Remove(s_sharedInstance);
            Utils.PCall(() => DestroyImmediate(s_sharedInstance.gameObject));
        }
        s_sharedInstance = null;
    }

    public static string GetTitleName() => GetTitleName(typeof(T).Name);
    public static string GetTitleName(string typeName) => $"[{typeName}]";

    /// <summary>Puts the instance below the program root.</summary>
    protected virtual void OnResetSingletonProperties()
    {
        transform.SetParent(Application.isPlaying ? Root.root : null);
        EngineUtils.Reset(transform);
        FixTag();
    }

    protected virtual void OnInitialize() { }
    protected virtual void OnUninitialize() { }
    protected virtual void OnAppQuit() { }

    protected void FixTag()
    {
        if (transform.parent == null && Application.isPlaying) return;
        string wanted = transform.parent != null ? "Untagged" : "EditorOnly";
        if (!CompareTag(wanted)) tag = wanted;
    }

    void Awake()
    {
        _manually = BehaviourSingletonSaver._createFlag != 0;
        if (Application.isEditor || Application.isDebugBuild) NoteDates();
        NameObject();
        FixTag();
        if (s_sharedInstance != null && s_sharedInstance.gameObject != gameObject)
        {
            ULogFile.Shared.instance.LogError("BehaviourSingleton destroy: {0}", typeof(T).Name);
            DestroyImmediate(this);
            // The other instance runs already. This one is not initialised: nobody would end what it starts.
            return;
        }
        if (s_sharedInstance == null) s_sharedInstance = (T)this;
        BehaviourSingletonSaver.Save(s_sharedInstance, _manually);
        Utils.PCall(OnInitialize);
    }

    void OnApplicationQuit()
    {
        BehaviourSingletonSaver._hasQuit = true;
        Utils.PCall(OnAppQuit);
    }

    void OnDestroy()
    {
        ULogFile.Shared.instance.Log("BehaviourSingleton<{0}>.OnDestroy()", typeof(T).Name);
        // Or it would be kept in memory, with its whole scene.
        BehaviourSingletonSaver.Remove(this);
        if (!ReferenceEquals(s_sharedInstance, this)) return;
        Utils.PCall(OnUninitialize);
        s_sharedInstance = null;
    }

    static void AddNew()
    {
        ULogFile.Shared.instance.Log("new BehaviourSingleton: '{0}'", typeof(T).Name);
        var owner = new GameObject(typeof(T).Name);
        if (!Application.isPlaying) owner.tag = "EditorOnly";
        BehaviourSingletonSaver._createFlag = 1;
        Utils.PCall(() => s_sharedInstance = owner.AddComponent<T>());
        BehaviourSingletonSaver._createFlag = 0;
    }

    static void Adopt(T instance)
    {
        BehaviourSingletonSaver.Save(instance, instance._manually);
        Utils.PCall(instance.OnResetSingletonProperties);
    }

    /// <summary>An object that has nothing else on it goes by the name of its singleton.</summary>
    void NameObject()
    {
        using var all = GlobalBuffer<Behaviour>.Get();
        GetComponents(all);
        if (all.Count == 1) gameObject.name = GetTitleName();
    }

    void NoteDates()
    {
        string now = DateTime.Now.ToString(CultureInfo.InvariantCulture);
        if (_createDate.Length == 0) (_createDate, _createLevelPath) = (now, SceneManager.GetActiveScene().path);
        _lastAwakeDate = now;
    }
}
