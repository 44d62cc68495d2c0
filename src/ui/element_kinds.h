#pragma once

namespace pelmora {

namespace engine {
class Templates;
}

// What templates of the game can use besides the engine's kinds.
void AddElementKinds(engine::Templates& templates);

}  // namespace pelmora
