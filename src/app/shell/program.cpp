#include "app/shell/program.h"

#include <filesystem>

#include "app/shell/test_scene.h"
#include "engine/device.h"

namespace pelmora {

namespace {

engine::EngineOptions EngineOptionsFor(const ProgramOptions& options) {
    // Programs lie in build/PRESET/bin of the checkout whose content they show.
    const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
    engine::EngineOptions result;
    result.start = options.start;
    result.dataFolder = options.dataFolder;
    result.assetFolder = build / "assets";
    result.viewFolder = build.parent_path().parent_path() / "content/views";
    result.hasWindow = options.hasWindow;
    return result;
}

}  // namespace

Program::Program(const ProgramOptions& options)
    : _engine(EngineOptionsFor(options)), _scene(std::make_unique<TestScene>(_engine)) {
    const auto device = _engine.Device().SystemLanguage();
    const auto language = !options.language.empty() ? options.language : device.starts_with("zh") ? "zht" : device;
    if (!SetLanguage(language)) SetLanguage("en");
}

Program::~Program() = default;

bool Program::Tick() {
    _engine.Tick();
    return !_engine.Device().IsQuitting();
}

bool Program::SetLanguage(std::string_view code) {
    return _scene->SetLanguage(code);
}

std::string Program::State() const {
    return R"({"page":"TestScene","dialogs":[]})";
}

}  // namespace pelmora
