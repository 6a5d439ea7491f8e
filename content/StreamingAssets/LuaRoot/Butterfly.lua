-- Flutters from one flower to the next, and rests a while on each.
local Vector3, Time = Engine.Vector3, Engine.Time

local flowers = {
    { 0.5, 0.95, -0.2 }, { 2.2, 0.75, -0.9 }, { 3.1, 0.8, 0.3 }, { -2.7, 2.5, 0.4 }, { -1.6, 0.25, -1.6 }, { 1.9, 0.3, -2.4 },
}

local left, right = transform:Find('Left'), transform:Find('Right')
-- Filled anew in each frame, so that none leaves anything behind.
local place, turn, lift = Vector3.new_3(0, 0, 0), Vector3.new_3(0, 0, 0), Vector3.new_3(0, 0, 0)
local goal = flowers[math.random(#flowers)]
local x, y, z = goal[1], goal[2] + 1, goal[3] - 1
local vx, vy, vz = 0, 0, 0
-- Two may choose the same flower.
local aside = (math.random() - 0.5) * 0.4
local beat, isResting = math.random() * 6, false

local function steer(dt)
    local dx, dy, dz = goal[1] + aside - x, goal[2] - y, goal[3] - z
    local away = math.sqrt(dx * dx + dy * dy + dz * dz)
    isResting = away < 0.04
    if isResting then return end
    -- It swerves on the way, less and less towards the end.
    local swerve = math.min(away, 1) * 0.9
    local speed = math.min(1.5, away * 2 + 0.1) / away
    local ease = math.min(1, dt * 4)
    vx = vx + (dx * speed + math.sin(beat * 0.21) * swerve - vx) * ease
    vy = vy + (dy * speed + math.sin(beat * 0.33) * swerve - vy) * ease
    vz = vz + (dz * speed + math.cos(beat * 0.17) * swerve - vz) * ease
    x, y, z = x + vx * dt, math.max(0.2, y + vy * dt), z + vz * dt
    turn.y = math.deg(math.atan2(vx, vz))
end

function Update()
    local dt = Time.deltaTime
    steer(dt)
    beat = beat + dt * (isResting and 2.5 or 26)
    place.x, place.y, place.z = x, y, z
    transform.localPosition = place
    turn.x = turn.x + ((isResting and 0 or -25) - turn.x) * math.min(1, dt * 6)
    transform.localEulerAngles = turn
    lift.z = 45 + 30 * math.sin(beat)
    right.localEulerAngles = lift
    lift.z = -lift.z
    left.localEulerAngles = lift
end

StartCoroutine(function()
    while true do
        repeat WaitForFrames(1) until isResting
        WaitForSeconds(2 + math.random() * 4)
        goal = flowers[math.random(#flowers)]
    end
end)
