@shader Skybox/Gradient
@include SkyGradient.cginc
void main() { fragColor = WithoutBands(Gradient(normalize(direction))); }
