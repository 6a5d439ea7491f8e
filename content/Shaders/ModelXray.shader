@shader Hidden/Fernhollow/Plume/xray^Standard
@include Model.cginc
@include ModelXray.cginc
@include ModelPass.cginc
