namespace PlumeGame;

/// <summary>How far a device got, as the collector counts it.</summary>
public static class GAPoints
{
    public enum Event
    {
        /// <summary>Only asks whether the collector answers.</summary>
        None = 0,

        // The launch.
        BehaviourEntry_Start = 10100,
        BehaviourEntry_ClearOldVersionAppCaches = 10200,
        BehaviourEntry_SetupAllSDK = 10300,
        BehaviourEntry_SetupAllSDK_AppsFlyer = 10302,
        BehaviourEntry_SetupAllSDK_Tradplus = 10303,
        BehaviourEntry_SetupAllSDK_Tenjin = 10304,
        BehaviourEntry_SetupAllSDK_ApplovinMAX = 10305,
        BehaviourEntry_SetupAllSDK_Tovar = 10306,
        BehaviourEntry_SetupAllSDK_ThinkingData = 10307,
        BehaviourEntry_Loading = 11000,
        DefaultResources_Start = 11100,
        DefaultResources_WebGL_DownloadAssetsVersion_Failed = 11101,
        DefaultResources_WebGL_DownloadPreloadBundles_Failed = 11102,
        DefaultResources_WebGL_DownloadBasePkg_Failed = 11103,
        DefaultResources_WebGL_DownloadPkg0_Failed = 11104,
        DefaultResources_Loading_Timestep = 11120,
        DefaultResources_Loading_Failed = 11180,
        DefaultResources_Loading_Succeeded = 11181,
        BehaviourEntry_LaunchGame = 11200,

        // The game's states.
        AssetsTransitionState = 11210,
        UpdateState_OnEnter = 11250,
        UpdateState_Process_DownloadServerList = 11251,
        UpdateState_Process_PingAllAsync = 11252,
        UpdateState_OnLeave = 11299,
        StartupState_OnEnter = 11300,
        StartupState_InitBase = 11301,
        StartupState_StartLoadDB = 11302,
        StartupState_InitAssetManagers = 11303,
        StartupState_InitSound = 11304,
        StartupState_PreloadGlobalAssets = 11305,
        StartupState_LoadShaders = 11306,
        StartupState_OnLeave = 11399,
        LoginState_OnEnter = 30000,
        LoginState_Prepare_InitUIManager = 30001,
        LoginState_Prepare_DownloadServerList = 30002,
        LoginState_Prepare_DownloadServerList_Failed = 30003,
        LoginState_Prepare_PingServerList = 30004,
        LoginState_OnLeave = 30999,
        LobbyState_OnEnter = 31000,

        // The login.
        LoginFlow_Start = 30100,
        LoginFlow_InitChannelSDK = 30200,
        LoginFlow_LoginSDK = 30300,
        LoginFlow_ChannelSDK_Login = 30301,
        LoginFlow_ChannelSDK_Login_Return = 30302,
        LoginFlow_ChannelSDK_Login_AccessToken = 30303,
        LoginFlow_ChannelSDK_Login_Fail = 30400,
        LoginFlow_ChannelSDK_Login_OK = 30401,
        LoginFlow_ConnectToGS = 30500,
        LoginFlow_G2U_ClientMsgKey = 30600,
        LoginFlow_RequestLogin = 30610,
        LoginFlow_RequestLoginDone = 30611,
        LoginFlow_LoginToGS = 30700,
        LoginFlow_OnNetMsg_LoginFailed = 30701,
        LoginFlow_OnNetMsg_LoginSuccess = 30702,
        LoginFlow_G2U_VisitorUid = 30800,
        LoginFlow_EnterGame = 30900,
    }

    // Where the list above stands in the source that the collector's own tools read.
    public static int __begin_def() => 17;
    public static int __end_def() => 260;
    public static int __at_begin(int line) => line;
    public static int __at_end(int line) => line;
}
