namespace DBConfig;

/// <summary>The table of places.</summary>
public sealed class Maps : Plugins.AOT.ProjectAPIBridge.DBConfig.Maps<Maps>;
