namespace Engine;

public partial class ColorGradient
{
}
