/*
 * Lets compiled code call the scene manager without knowing its class. The nested Static class
 * binds delegate fields to PlumeGame.GameSceneManager by name and hands out the manager as this
 * interface, together with the current state and scene. GameFacades.Bind tries again if an early
 * first use left the fields empty.
 */
using System;
using Morvek.Base;

namespace PlumeGame;

/// <summary>How the compiled layers drive the scene manager of the game-logic module.</summary>
public interface IGameSceneManagerAPI
{
    void Initialize();
    void Uninitialize();
    void OnApplicationQuit();
    void OnApplicationPause(bool status);
    bool Update(float deltaTime);

    /// <summary>Bound at its first use, which must come after the game-logic module was loaded.</summary>
    public static class Static
    {
        public static Func<bool>? API_get_valid;
        public static Func<IGameSceneManagerAPI?>? API_get_sharedInstance;
        public static Func<IGameSceneManagerAPI?>? API_get_sharedInstanceUnsafe;
        public static Func<GameStateId>? API_get_curStateId;
        public static Func<GameSceneBase?>? API_get_curScene;

        static Static() => Utils.PCall(ExportAPIs);

        public static void ExportAPIs() =>
            Facade.Bind(typeof(IGameSceneManagerAPI), "PlumeGame.GameSceneManager", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

        public static bool valid => API_get_valid?.Invoke() ?? false;
        public static IGameSceneManagerAPI? sharedInstance => API_get_sharedInstance?.Invoke();
        public static IGameSceneManagerAPI? sharedInstanceUnsafe => API_get_sharedInstanceUnsafe?.Invoke();
        /// <summary>
        /// None is also the answer while unbound, so it does not prove that the manager itself
        /// reports no state.
        /// </summary>
        public static GameStateId curStateId => API_get_curStateId?.Invoke() ?? GameStateId.None;
        public static GameSceneBase? curScene => API_get_curScene?.Invoke();
    }
}
