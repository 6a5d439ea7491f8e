namespace DBConfig;

/// <summary>The table of single values.</summary>
public sealed class Global : Plugins.AOT.ProjectAPIBridge.DBConfig.Global<Global>;
