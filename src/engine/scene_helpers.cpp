#include "engine/scene_helpers.h"

#include "tasks/task_helper.h"

namespace pelmora::engine {

void SetLayerRecursively(SceneObject& target, int layer) {
    target.Layer = layer;
    for (const auto& child : target.Children()) SetLayerRecursively(*child, layer);
}

void DestroyChildren(SceneObject& parent) {
    for (const auto& child : parent.Children()) child->Destroy();
}

Task<SceneObject*> FindChildAsync(Handle<SceneObject> parent, std::string name, CancellationToken token) {
    for (;;) {
        token.ThrowIfCancellationRequested();
        if (!parent) throw Cancelled{};
        if (auto* child = parent->Find(name)) co_return child;
        co_await DelayFrame(0);
    }
}

static void Dump(const SceneObject& object, const std::string& indent, std::string& text) {
    text += indent + object.Name() + "\n";
    for (const auto& child : object.Children()) Dump(*child, indent + "  ", text);
}

std::string DumpHierarchy(Engine& engine) {
    std::string text;
    Dump(engine.World(), "", text);
    Dump(engine.Canvas(), "", text);
    return text;
}

std::shared_ptr<InputHandler> KeyHandler(const Input& input, Control key, InputHandler::Test accepts) {
    return std::make_shared<InputHandler>([&input, key] { return input.WentUp(key); }, std::move(accepts));
}
std::shared_ptr<InputHandler> MouseButtonHandler(const Input& input, int button, InputHandler::Test accepts) {
    return std::make_shared<InputHandler>([&input, button] { return input.MouseWentUp(button); }, std::move(accepts));
}
std::shared_ptr<InputHandler> GamePadButtonHandler(const Input& input, Control button, InputHandler::Test accepts) {
    return std::make_shared<InputHandler>([&input, button] { return input.WentDown(button); }, std::move(accepts));
}

}  // namespace pelmora::engine
