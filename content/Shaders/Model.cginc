// Characters, vehicles and props with their effects: glow at the rim, flowing light, dissolving, fading.
@include Lighting.cginc
@include UserLights.cginc
@property _Color color 1 1 1 1
@property _MainTex texture white
@property _Smoothness range 0 1 0.45
@property _Specular range 0 1 0.18
@property _Cutoff range 0 1 0.5
@property _TintColor color 1 1 1 1
@property _RimColor color 0.55 0.75 1 1
@property _Alpha range 0 1 1
@property _Mode float 0
@property _Status float 0
@property _SrcBlend float 1
@property _DstBlend float 0
@property _ZWrite float 1
@property _ZTest float 4
@property _Main_FX float 0
@property _Addon_FX float 0
@property _VertexSkinning float 0
@property _Dissolvable float 0
@property _DissolveTimeline range 0 5 0
@property _FluxayColor1 color 0.2 0.5 1 1
@property _FluxayColor2 color 0.8 0.3 1 1
@property _FluxaySpeed vector 0.2 0.35 0 0
@property _FluxayTex texture black
@property _FluxayMaskTex texture white
@property _XrayTex texture white
@tag CastShadow Yes
@tag RenderType Opaque
@flat float smoothness = _Smoothness
@flat float specular = _Specular
@flat float opacity = _TintColor.a * _Alpha
@shared
VARYING vec3 position;
VARYING vec3 normal;
VARYING vec4 color;
VARYING vec2 uv;
VARYING vec3 userLight;
