using System;
using System.Linq;

namespace Morvek.Base;

partial class UtilsExtensions
{
    public enum AssemblyID
    {
        Unknown,
        Assembly_Host_firstpass,
        Assembly_Host,
        Assembly_Host_Editor_firstpass,
        Assembly_Host_Editor,
        Morvek_Base,
        Morvek_Core,
        Morvek_Pylonix,
        Morvek_PylonixEditor,
        Morvek_Core_Extensions,
        Engine_UI,
        Engine_UI_Extensions,
        Engine_UI_Extensions_Editor,
        Plugins_AOT,
        Plugins_AOT_Editor,
        Networker,
        NetProto,
        DBConfig,
        DBConfig_Editor,
        TextDef,
        Game_UI_Extensions,
        Game_Base_AOT,
        Game_Main,
        _Count,
    }

    public static class AssemblyNames
    {
        public const string
            Unknown = "",
            Assembly_Host_firstpass = "Assembly-Host-firstpass",
            Assembly_Host = "Assembly-Host",
            Assembly_Host_Editor_firstpass = "Assembly-Host-Editor-firstpass",
            Assembly_Host_Editor = "Assembly-Host-Editor",
            Morvek_Base = "Morvek_Base",
            Morvek_Core = "Morvek_Core",
            Morvek_Pylonix = "Morvek_Pylonix",
            Morvek_PylonixEditor = "Morvek_PylonixEditor",
            Morvek_Core_Extensions = "Morvek_Core.Extensions",
            Engine_UI = "Engine.UI",
            Engine_UI_Extensions = "Engine.UI.Extensions",
            Engine_UI_Extensions_Editor = "Engine.UI.Extensions.Editor",
            Plugins_AOT = "Plugins.AOT",
            Plugins_AOT_Editor = "Plugins.AOT.Editor",
            Networker = "Networker",
            NetProto = "NetProto",
            DBConfig = "DBConfig",
            DBConfig_Editor = "DBConfig.Editor",
            TextDef = "TextDef",
            Game_UI_Extensions = "Game.UI.Extensions",
            Game_Base_AOT = "Game.Base.AOT",
            Game_Main = "Game.Main";
    }

    /// <summary>By number.</summary>
    static readonly string[] _AssemblyIDNames =
        [.. Enum.GetNames<AssemblyID>().SkipLast(1).Select(static id => (string)typeof(AssemblyNames).GetField(id)!.GetRawConstantValue()!)];
}
