/*
 * Defines what the shared pool can do and how to reach it. The delegates are static fields of the
 * interface, while the nested Static class binds them in its constructor and wraps them in
 * null-tolerant members.
 */
using System;
using Morvek.Base;

/// <summary>The pool of particle systems that effects share.</summary>
public interface VFXParticleSystemPoolAPI
{
    const int InitCapacity = 32, MaxCapacity = 400;

    /// <summary>
    /// Touching these fields directly does not start the binding; only the use of a member of
    /// Static does.
    /// </summary>
    static Func<bool>? API_get_valid;
    static Func<VFXParticleSystemPoolAPI?>? API_get_sharedInstance, API_Create;
    static Action? API_Destroy;

    bool dynamicSortingOrder { get; set; }
    bool IsRecycleAble();
    void ClearPool();
    void ResetStatus(int waterLevelFreeCount);
    void ResizePool(int capacity);
    void UpdateStatus();

    static class Static
    {
        static Static() => Utils.PCall(static () => Facade.Bind(typeof(VFXParticleSystemPoolAPI), "VFXParticleSystemPool", AssemblyID.Assembly_Host_firstpass));

        public static bool valid => API_get_valid?.Invoke() ?? false;
        public static VFXParticleSystemPoolAPI? sharedInstance => API_get_sharedInstance?.Invoke();
        public static VFXParticleSystemPoolAPI? Create() => API_Create?.Invoke();
        public static void Destroy() => API_Destroy?.Invoke();
    }
}
