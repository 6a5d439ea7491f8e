namespace Morvek.Base;

/// <summary>What the launcher's platform services offer to the layers below them, and a store of values that live as long as the process.</summary>
public partial class EngineAPIWrapperBase
{
}
