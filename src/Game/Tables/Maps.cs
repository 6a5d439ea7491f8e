namespace DBConfig;

/// <summary>The table of places. Its columns are those of the facade from which it derives.</summary>
public sealed class Maps : Plugins.AOT.ProjectAPIBridge.DBConfig.Maps<Maps>;
