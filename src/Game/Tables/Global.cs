namespace DBConfig;

/// <summary>The table of single values, such as the number of butterflies. Its columns are those of the facade from which it derives.</summary>
public sealed class Global : Plugins.AOT.ProjectAPIBridge.DBConfig.Global<Global>;
