// Something to read: headers and paragraphs that scroll.
#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "tasks/bindable.h"

namespace pelmora {

struct DocumentItem;

struct DocumentItemHeaderContentModel : BindableBase {
    explicit DocumentItemHeaderContentModel(std::string text) : HeaderText(std::move(text)) {}
    const std::string HeaderText;
};
struct DocumentItemDetailContentModel : BindableBase {
    explicit DocumentItemDetailContentModel(std::string text) : DetailText(std::move(text)) {}
    const std::string DetailText;
};
// A text line with tabs in it: a name and two values.
struct DocumentItemTableRowContentModel : BindableBase {
    explicit DocumentItemTableRowContentModel(const std::string& line);
    std::array<std::string, 3> Cells;
};

// The guide, the questions and answers, and the licences.
struct DocumentDialogModel : BindableBase {
    DocumentDialogModel(std::string title, const std::vector<std::shared_ptr<DocumentItem>>& documentItems);
    DocumentDialogModel(std::string title, const std::vector<std::string>& paragraphs);
    const std::string Title;
    std::vector<std::shared_ptr<BindableBase>> ContentModels;
};

// The licences of all third-party material in the game.
std::shared_ptr<DocumentDialogModel> CreateLicense(std::string title);

}  // namespace pelmora
