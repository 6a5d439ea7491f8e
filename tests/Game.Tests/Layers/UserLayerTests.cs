/*
 * Checks that one free engine layer can serve a graphic feature and a named physics layer at the
 * same time, and that its collisions are ignored until that is lifted. UserLayers.Reset comes
 * first because the assignment is static and would carry over from another test.
 */
using Engine;
using Morvek.Core;
using PlumeGame;
using Mask = PlumeGame.UserLayers.GraphicFeatureLayerMask;

namespace Game.Tests.Layers;

public class UserLayerTests
{
    public UserLayerTests() => TestHost.Get();

    [Fact]
    public void Free_layers_serve_sets_of_features_and_physics_layers_at_once()
    {
        UserLayers.Reset();
        Assert.Equal(-1, UserLayers.GraphicFeatureLayerToEngine(Mask.None));
        int reflectable = UserLayers.GraphicFeatureLayerToEngine(Mask.Reflectable), both = UserLayers.GraphicFeatureLayerToEngine(Mask.Reflectable_Far);
        Assert.Equal(("LAYER_CUSTOM0", "LAYER_CUSTOM2"), (LayerMask.LayerToName(reflectable), LayerMask.LayerToName(both)));
        Assert.Equal(reflectable, DynamicLayers.ConvertUserLayer2Engine("LevelflowTriggerOnly"));
        Assert.Equal((int)PlumeGame.Layers.LayerName.LAYER_CUSTOM7, DynamicLayers.ConvertUserLayer2Engine("PhysicsLayer7"));
        int ground = (int)PlumeGame.Layers.LayerName.Ground;
        Assert.True(Physics.GetIgnoreLayerCollision(reflectable, ground) && Physics2D.GetIgnoreLayerCollision(reflectable, reflectable));
        // From here on the layer collides with the ground again.
        UserLayers.IgnoreAllDynamicLayerCollision(false, true);
        Assert.False(Physics.GetIgnoreLayerCollision(reflectable, ground));
    }
}
