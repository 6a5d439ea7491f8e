using System;
using Morvek.Base;

/// <summary>Says whether effects share their particle systems.</summary>
public static class VFXffectSimplifierAPI
{
    public static Func<Settings>? API_get_cfgSettings;
    public static Func<bool>? API_get_cfgEnabled;

    static VFXffectSimplifierAPI() => Utils.PCall(static () =>
        Facade.Bind(typeof(VFXffectSimplifierAPI), "VFXffectSimplifier", AssemblyID.Assembly_Host_firstpass));

    public sealed class Settings
    {
        /// <summary>Set by the game, before its first effect is loaded.</summary>
        public bool ready;
        public bool enabled, dynamic_sorting_order;
    }

    public static Settings? cfgSettings => API_get_cfgSettings?.Invoke();
    public static bool cfgEnabled => API_get_cfgEnabled?.Invoke() ?? false;
}
