@shader Hidden/Fernhollow/Plume/Standard_fade
@include Model.cginc
@queue 3000
@include ModelDepth.cginc
@include ModelPass.cginc
