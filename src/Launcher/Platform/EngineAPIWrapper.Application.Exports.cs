namespace Morvek.Base;

public partial class EngineAPIWrapper
{
    public static partial class Application
    {
        public static void ExportAPIs()
        {
            ApplicationAPI.API_get_isWifiEnabled = () => isWifiEnabled;
            ApplicationAPI.API_get_isBDMiniProgram = ApplicationAPI.API_get_isBDMiniProgramRuntime = () => isBDMiniProgramRuntime;
            ApplicationAPI.API_get_isHWMiniProgram = ApplicationAPI.API_get_isHWMiniProgramRuntime = () => isHWMiniProgramRuntime;
            ApplicationAPI.API_get_isWXMiniProgram = ApplicationAPI.API_get_isWXMiniProgramRuntime = () => isWXMiniProgramRuntime;
            ApplicationAPI.API_get_isKSMiniProgram = ApplicationAPI.API_get_isKSMiniProgramRuntime = () => isKSMiniProgramRuntime;
            ApplicationAPI.API_get_isBDMiniProgramDebugEnabled = () => isBDMiniProgramDebugEnabled;
            ApplicationAPI.API_get_isHWMiniProgramDebugEnabled = () => isHWMiniProgramDebugEnabled;
            ApplicationAPI.API_get_isWXMiniProgramDebugEnabled = () => isWXMiniProgramDebugEnabled;
            ApplicationAPI.API_get_isKSMiniProgramDebugEnabled = () => isKSMiniProgramDebugEnabled;
            ApplicationAPI.API_get_isInternalEnv = () => isInternalEnv;
            ApplicationAPI.API_get_version = () => version;
            ApplicationAPI.API_get_wxPlatform = () => wxPlatform;
            ApplicationAPI.API_get_bdPlatform = () => bdPlatform;
            ApplicationAPI.API_get_hwPlatform = () => hwPlatform;
            ApplicationAPI.API_get_ksPlatform = () => ksPlatform;
            ApplicationAPI.API_OpenURL = OpenURL;
            ApplicationAPI.API_Reboot = Reboot;
            ApplicationAPI.API_GetFullVersionText = GetFullVersionText;
        }
    }
}
