// Metres from the shadow camera that the depth values of model shadows cover: few enough for eight bits.
#define SHADOW_REACH 24.0
