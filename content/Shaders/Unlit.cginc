// A texture times colours, without light.
@property _Color color 1 1 1 1
@property _MainTex texture white
@shared
VARYING vec3 position;
VARYING vec4 color;
VARYING vec2 uv;
