@shader Fernhollow/Plume/Standard
@include Model.cginc
@include ModelPass.cginc
