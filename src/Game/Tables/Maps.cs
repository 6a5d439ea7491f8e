namespace DBConfig;

sealed class Maps : Plugins.AOT.ProjectAPIBridge.DBConfig.Maps<Maps>;
