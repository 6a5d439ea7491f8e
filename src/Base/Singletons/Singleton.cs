/*
 * Keeps one object per type T in static fields and makes it on first use. The getter calls
 * MakeOnce, which constructs, registers and then initialises the object. Destroy unregisters it,
 * runs OnUninitialize and drops it, while the flags stay behind to decide whether another may be
 * made.
 */
using Engine;

namespace Morvek.Base;

/// <summary>A class of which there is one object, made when first used. Once destroyed it stays gone until the program ends.</summary>
public abstract class Singleton<T> where T : Singleton<T>, new()
{
    static T? s_sharedInstance;
    static bool s_isInitialized, s_wasCreated, s_wasDestroyed;

    protected Singleton() { }

    public static bool valid => s_sharedInstance != null;

    /// <summary>Null after <see cref="Destroy"/>, and when the constructor failed: it is not tried again.</summary>
    public static T? sharedInstance
    {
        get
        {
            if (!s_isInitialized || s_sharedInstance == null) MakeOnce();
            return s_sharedInstance;
        }
    }

    public static T? Create() => sharedInstance;

    /// <summary>
    /// Even when no object exists yet, this bars creation during play.
    /// </summary>
    public static void Destroy()
    {
        if (s_sharedInstance != null)
        {
            SingletonReg.Unreg(typeof(T));
            // The field is cleared only afterwards, so OnUninitialize can still use
            // sharedInstance.
            if (s_isInitialized) Utils.PCall(s_sharedInstance.OnUninitialize);
            (s_isInitialized, s_sharedInstance) = (false, null);
        }
        (s_wasCreated, s_wasDestroyed) = (false, true);
    }

    public static void ResetForEditor()
    {
        if (!Application.isEditor || Application.isPlaying) return;
        if (s_sharedInstance != null) Destroy();
        (s_sharedInstance, s_isInitialized, s_wasCreated, s_wasDestroyed) = (null, false, false, false);
    }

    protected virtual void OnInitialize() { }
    protected virtual void OnUninitialize() { }

    static void MakeOnce()
    {
        // Outside play mode a destroyed singleton may be made again, so the flags start over.
        if (s_sharedInstance == null && s_wasDestroyed && !Application.isPlaying) (s_wasCreated, s_isInitialized, s_wasDestroyed) = (false, false, false);
        if (!s_wasDestroyed && s_sharedInstance == null && !s_wasCreated)
        {
            // s_wasCreated stays unset here, so a later call can still try.
            if (Application.isUnloading) return;
            Utils.PCall(static () => s_sharedInstance = new T());
            SingletonReg.Reg(typeof(T));
            s_wasCreated = true;
        }
        if (s_isInitialized || s_sharedInstance == null) return;
        // Set before OnInitialize, so that sharedInstance used in there returns the object instead
        // of initialising it again.
        s_isInitialized = true;
        SingletonReg.s_guard++;
        Utils.PCall(s_sharedInstance.OnInitialize);
        SingletonReg.s_guard--;
    }
}
