namespace Morvek.Base;

/// <summary>The platform layer: application and device services, for the facades that are bound to it by name.</summary>
public partial class EngineAPIWrapper : EngineAPIWrapperBase
{
}
