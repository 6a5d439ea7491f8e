/*
 * Forwards the settings calls to PlumeGame.GameSetting through delegate fields, bound by name at
 * the first use. While they are null, reading gives a fallback and writing does nothing. Get with
 * a defaultValue of 5 then returns 5, even after a Save with another value.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;
using Morvek.Localization;

namespace PlumeGame;

/// <summary>The player's settings, which the game-logic module keeps.</summary>
public class IGameSettings
{
    public static Func<string, int, bool, int>? API_Get;
    public static Action<string, int, bool>? API_Save;
    public static Func<Language>? API_GetLanguage;
    public static Action<Language>? API_SetLanguage;
    public static Func<List<int>?>? API_GetSupportedLanguageSetIds;

    static IGameSettings() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(IGameSettings), "PlumeGame.GameSetting", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

    /// <param name="isGlobal">For all players of this device.</param>
    public static int Get(string key, int defaultValue, bool isGlobal) => API_Get?.Invoke(key, defaultValue, isGlobal) ?? defaultValue;
    public static void Save(string key, int value, bool isGlobal) => API_Save?.Invoke(key, value, isGlobal);
    /// <summary>
    /// NotSet while unbound, so callers have to expect it beside the real languages.
    /// </summary>
    public static Language GetLanguage() => API_GetLanguage?.Invoke() ?? Language.NotSet;
    public static void SetLanguage(Language lang) => API_SetLanguage?.Invoke(lang);
    /// <summary>
    /// Null, not an empty list, while unbound.
    /// </summary>
    public static List<int>? GetSupportedLanguageSetIds() => API_GetSupportedLanguageSetIds?.Invoke();
}
