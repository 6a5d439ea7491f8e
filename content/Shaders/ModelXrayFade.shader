@shader Hidden/Fernhollow/Plume/xray^Standard_fade
@include Model.cginc
@queue 3000
@include ModelXray.cginc
@include ModelDepth.cginc
@include ModelPass.cginc
