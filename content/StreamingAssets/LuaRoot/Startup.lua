-- The game's first script. It runs once in every new Lua state.
print(_VERSION .. ' runs the scripts of the game')
require 'Types'
StartScript('Hints')
