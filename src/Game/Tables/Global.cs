namespace DBConfig;

sealed class Global : Plugins.AOT.ProjectAPIBridge.DBConfig.Global<Global>;
