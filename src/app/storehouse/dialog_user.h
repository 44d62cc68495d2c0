#pragma once
#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "platform/analytics.h"
#include "storage/sounds.h"

namespace pelmora {

// What a flow needs from the view that starts it; callers pass `*this`. It stays valid when the view is destroyed.
struct DialogUser final : IAudioConsumer {
    DialogUser(const engine::Component& view)
        : Models(GetDialogModels(view)),
          Analytics(*GetDataBagValue<IAnalytics>(view)),
          _audioPlayer(GetDataBagValue<pelmora::AudioPlayer>(view)) {}
    pelmora::AudioPlayer* AudioPlayer() const override { return _audioPlayer; }

    DialogModelFactory& Models;
    IAnalytics& Analytics;
    DialogGroupRef Group = GetDialogGroup();

private:
    pelmora::AudioPlayer* _audioPlayer;
};

}  // namespace pelmora
