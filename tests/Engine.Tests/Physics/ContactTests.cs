/*
 * Checks which contact messages colliders send, and in which order, as they move, appear, vanish
 * or change. AddBox places a box with a Listener that writes each message down as text, Steps
 * drives the test host by fixed time steps, and the tests compare the texts. Changes made between
 * two calls of Steps are seen together by the next step.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

public class ContactTests
{
    sealed class Listener : Behaviour
    {
        public readonly List<string> Heard = [];

        void OnTriggerEnter(Collider other) => Heard.Add($"enter {other.name}");
        void OnTriggerStay(Collider other) => Heard.Add($"stay {other.name}");
        /// <summary>
        /// Leaves out the name, so that nothing is read from a collider that may already be
        /// destroyed.
        /// </summary>
        void OnTriggerExit(Collider other) => Heard.Add("exit");
        /// <summary>
        /// The normal is rounded to a whole number and points from the other collider to the
        /// listener: a box hit from above hears -1, the upper one 1.
        /// </summary>
        void OnCollisionEnter(Collision contact) => Heard.Add($"bump {contact.collider.name} {contact.normal.y:0}");
        void OnCollisionExit(Collision contact) => Heard.Add("apart");
    }

    static Listener AddBox(Stage stage, string name, float y, bool isTrigger)
    {
        var listener = stage.Add<Listener>(name);
        listener.transform.position = new Vector3(0, y, 0);
        listener.gameObject.AddComponent<BoxCollider>().isTrigger = isTrigger;
        return listener;
    }

    static void Steps(int count)
    {
        for (int i = 0; i < count; i++) TestHost.Get().Step(Time.fixedDeltaTime);
    }

    [Fact]
    public void A_trigger_that_comes_stays_and_is_destroyed_is_heard_so()
    {
        using var stage = new Stage();
        Listener resting = AddBox(stage, "resting", 0, false), moving = AddBox(stage, "moving", 5, true);
        Steps(2);
        Assert.Empty(resting.Heard);
        moving.transform.position = new Vector3(0, 0.5f, 0);
        // The first step brings the enter, the other two a stay each. After the destruction two
        // steps must bring one exit only.
        Steps(3);
        EngineObject.DestroyImmediate(moving.gameObject);
        Steps(2);
        Assert.Equal(["enter moving", "stay moving", "stay moving", "exit"], resting.Heard);
    }

    [Fact]
    public void What_is_made_elsewhere_and_put_into_another_thing_bumps_into_it()
    {
        using var stage = new Stage();
        Listener resting = AddBox(stage, "resting", 0, false);
        Steps(1);
        AddBox(stage, "thrown", 5, false).transform.position = new Vector3(0, 0.5f, 0);
        Steps(1);
        Assert.Equal(["bump thrown -1"], resting.Heard);
    }

    [Fact]
    public void A_trigger_hears_of_what_appears_leaves_and_comes_back_without_a_move()
    {
        using var stage = new Stage();
        Listener trigger = AddBox(stage, "trigger", 0, true), inside = AddBox(stage, "inside", 0.1f, false), solid = AddBox(stage, "solid", 0.2f, false);
        Steps(1);
        // Sorted, since the order of two enters within one step is left open. The two solid boxes
        // overlap as well, but are not moved after they got their colliders, and no bump is
        // expected between them.
        Assert.Equal(["enter inside", "enter solid"], trigger.Heard.Order());
        Assert.Equal(["enter trigger"], inside.Heard);
        trigger.Heard.Clear();
        EngineObject.DestroyImmediate(solid.gameObject);
        // Switched off and on again elsewhere within one step.
        inside.gameObject.SetActive(false);
        inside.transform.position = Vector3.up * 5;
        inside.gameObject.SetActive(true);
        Steps(1);
        Assert.Equal(["exit", "exit"], trigger.Heard);
        inside.gameObject.SetActive(false);
        inside.transform.position = Vector3.zero;
        Steps(1);
        inside.gameObject.SetActive(true);
        trigger.GetComponent<BoxCollider>()!.isTrigger = false;
        Steps(1);
        // Still the two exits from before: the box came back inside, but the trigger had become
        // solid in the same step. Turning it into a trigger again is enough for an enter.
        Assert.Equal(2, trigger.Heard.Count);
        trigger.GetComponent<BoxCollider>()!.isTrigger = true;
        Steps(1);
        Assert.Equal("enter inside", trigger.Heard[^1]);
    }

    [Fact]
    public void Solid_shapes_bump_unless_their_layers_ignore_each_other()
    {
        using var stage = new Stage();
        Listener below = AddBox(stage, "below", 0, false), above = AddBox(stage, "above", 5, false);
        Steps(1);
        above.transform.position = new Vector3(0, 0.9f, 0);
        Steps(1);
        Assert.Equal("bump above -1, bump below 1", $"{below.Heard[0]}, {above.Heard[0]}");
        above.gameObject.layer = 9;
        Physics.IgnoreLayerCollision(9, 0);
        Steps(2);
        // Names the layers the other way round, so the rule must hold for the pair in either
        // order. It is lifted before the assertion, so that a failure does not leave it to other
        // tests.
        Physics.IgnoreLayerCollision(0, 9, false);
        Assert.Equal("apart", above.Heard[^1]);
    }

    /// <summary>
    /// The centres lie offset times 1.414 apart. Two balls of radius 0.5 touch below 1: 0.7 gives
    /// 0.99, 0.72 gives 1.02. For the cube the distance to its edge at (0.5, 0.5) counts: 0.84
    /// gives 0.48, 0.87 gives 0.52. The boxes around them would overlap in all of these cases.
    /// </summary>
    [Theory]
    [InlineData(typeof(SphereCollider), 0, true)]
    [InlineData(typeof(SphereCollider), 0.7f, true)]
    [InlineData(typeof(SphereCollider), 0.72f, false)]
    [InlineData(typeof(MeshCollider), 0.84f, true)]
    [InlineData(typeof(MeshCollider), 0.87f, false)]
    public void A_ball_touches_by_its_surface_and_not_by_the_box_around_it(Type type, float offset, bool touches)
    {
        using var stage = new Stage();
        var listener = stage.Add<Listener>("resting");
        var resting = (Collider)listener.gameObject.AddComponent(type);
        if (resting is MeshCollider mesh) mesh.sharedMesh = BuiltinMeshes.Cube;
        var moving = stage.Add<SphereCollider>("moving");
        moving.isTrigger = true;
        moving.transform.position = new Vector3(offset, offset, 0);
        Steps(1);
        Assert.Equal(touches, listener.Heard.Contains("enter moving"));
    }
}
