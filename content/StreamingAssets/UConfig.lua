{
    Camera_Shake_Curve1 = {
        keys = {
            {0, 1, 0, 0, -2},
            {0.5, 0.25, 0, -1, -1},
            {1, 0, 0, 0, 0}
        },
        postWrapMode = 1,
        preWrapMode = 1
    },
    Camera_Shake_MaxAmount = 1.5,
    Camera_Shake_Time = 0.4,
    Monster_Blink_Curve = {
        keys = {
            {0, 0, 0, 0, 4},
            {0.25, 1, 0, 0, 0},
            {1, 0.5, 0, -1, 0}
        },
        postWrapMode = 1,
        preWrapMode = 1
    },
    Monster_Blink_Power = 2,
    Monster_Blink_Time = 0.3,
    __desc_list__ = {
        Camera_Shake_Curve1 = "Strength of the first kind of shake over its time",
        Camera_Shake_MaxAmount = "Shakes that meet never add up to more",
        Camera_Shake_Time = "Seconds",
        Monster_Blink_Curve = "Brightness of a monster that was hit",
        Monster_Blink_Time = "Seconds"
    },
    __type_list__ = {
        Camera_Shake_Curve1 = 4,
        Camera_Shake_MaxAmount = 2,
        Camera_Shake_Time = 2,
        Monster_Blink_Curve = 4,
        Monster_Blink_Power = 2,
        Monster_Blink_Time = 2
    }
}
