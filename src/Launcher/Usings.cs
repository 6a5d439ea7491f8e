global using EngineLogType = Engine.LogType;
