#include "app/shell/document_dialog.h"

#include <sstream>

#include "masterdata/option_menu.h"
#include "navigation/list_dialog.h"

namespace pelmora {

DocumentItemTableRowContentModel::DocumentItemTableRowContentModel(const std::string& line) {
    std::istringstream cells(line);
    for (auto& cell : Cells) std::getline(cells, cell, '\t');
}

DocumentDialogModel::DocumentDialogModel(std::string title,
                                         const std::vector<std::shared_ptr<DocumentItem>>& documentItems)
    : Title(std::move(title)) {
    for (const auto& item : documentItems) {
        if (const auto* header = dynamic_cast<const DocumentItemHeader*>(item.get()))
            ContentModels.push_back(std::make_shared<DocumentItemHeaderContentModel>(header->Text));
        const auto* text = dynamic_cast<const DocumentItemText*>(item.get());
        if (text && text->Text.find('\t') != std::string::npos)
            ContentModels.push_back(std::make_shared<DocumentItemTableRowContentModel>(text->Text));
        else if (text)
            ContentModels.push_back(std::make_shared<DocumentItemDetailContentModel>(text->Text));
    }
}
DocumentDialogModel::DocumentDialogModel(std::string title, const std::vector<std::string>& paragraphs)
    : Title(std::move(title)) {
    for (const auto& text : paragraphs) ContentModels.push_back(std::make_shared<DocumentItemDetailContentModel>(text));
}

// Lists the packages of setup.sh that are part of the shipped game.
std::shared_ptr<DocumentDialogModel> CreateLicense(std::string title) {
    constexpr struct {
        const char *name, *license, *address;
    } works[] = {
        {"Noto Sans CJK", "SIL Open Font License 1.1", "https://github.com/notofonts/noto-cjk"},
        {"Fluid (R3) General MIDI", "MIT License", "http://www.musescore.org/download/fluid-soundfont.tar.gz"},
        {"Simple DirectMedia Layer", "zlib License", "https://www.libsdl.org"},
        {"OpenAL Soft", "GNU LGPL 2 or later", "https://openal-soft.org"},
        {"libsndfile", "GNU LGPL 2.1 or later", "https://libsndfile.github.io/libsndfile"},
        {"FreeType", "FreeType License", "https://freetype.org"},
        {"HarfBuzz", "Old MIT License", "https://harfbuzz.github.io"},
        {"ICU", "Unicode License", "https://icu.unicode.org"},
        {"libpng", "PNG Reference Library License 2", "http://www.libpng.org"},
        {"pugixml", "MIT License", "https://pugixml.org"},
        {"libzip", "BSD 3-Clause License", "https://libzip.org"},
    };
    std::vector<std::string> notices;
    for (const auto& work : works)
        notices.push_back("\"" + std::string(work.name) + "\" is licensed under the " + work.license + ".\n" +
                          work.address);
    return std::make_shared<DocumentDialogModel>(std::move(title), notices);
}

class DocumentItemHeaderContent final : public View<DocumentItemHeaderContentModel> {
    Part<engine::Text> _text{this, "text"};
    void Bind(DocumentItemHeaderContentModel& row) override { Show(_text, row.HeaderText); }
};
REGISTER_VIEW(DocumentItemHeaderContent, "Contents/DocumentItemHeaderContent");

class DocumentItemDetailContent final : public View<DocumentItemDetailContentModel> {
    Part<engine::Text> _text{this, "text"};
    void Bind(DocumentItemDetailContentModel& row) override { Show(_text, row.DetailText); }
};
REGISTER_VIEW(DocumentItemDetailContent, "Contents/DocumentItemDetailContent");

class DocumentItemTableRowContent final : public View<DocumentItemTableRowContentModel> {
    Part<engine::Text> _name{this, "name"}, _first{this, "first"}, _second{this, "second"};
    void Bind(DocumentItemTableRowContentModel& row) override {
        Show(_name, row.Cells[0]);
        Show(_first, row.Cells[1]);
        Show(_second, row.Cells[2]);
    }
};
REGISTER_VIEW(DocumentItemTableRowContent, "Contents/DocumentItemTableRowContent");

class DocumentDialog final : public ListDialog<DocumentDialogModel, BindableBase> {
    Part<engine::Text> _title{this, "title"};
    void Bind(DocumentDialogModel& model) override {
        Show(_title, model.Title);
        ShowRows(model.ContentModels);
    }
};
REGISTER_VIEW(DocumentDialog, "Dialogs/DocumentDialog");

}  // namespace pelmora
