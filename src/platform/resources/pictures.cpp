#include "resources/pictures.h"

#include "resources/KXBundle.h"

static const QHash<QString, QString> iconsOfTheme{
    // Panels and windows
    {"add_filter_icon", "list-add"},
    {"arrowDown", "go-down"},
    {"arrowRight", "go-next"},
    {"arrow_down", "go-down"},
    {"arrow_small", "go-down"},
    {"batchIcon", "document-multiple"},
    {"btn_apply", "dialog-ok-apply"},
    {"btn_reset", "edit-reset"},
    {"clear_icon", "edit-clear-locationbar-rtl"},
    {"delete_preset", "user-trash-symbolic"},
    {"emailIcon", "mail-message"},
    {"export_icon", "document-export"},
    {"filters_icon", "view-filter"},
    {"icon_batch_cancel", "dialog-cancel"},
    {"icon_batch_success", "dialog-ok"},
    {"histogram_icon", "view-object-histogram-linear"},
    {"info_icon", "documentinfo"},
    {"last_used_icon", "document-open-recent"},
    {"layers_icon", "dialog-layers"},
    {"menu_tick_mark", "dialog-ok"},
    {"on_state_pictogram", "dialog-ok"},
    {"openIcon", "document-open"},
    {"open_in_icon", "document-send"},
    {"option_close", "window-close"},
    {"plugins_icon", "plugins"},
    {"preset_icon", "tools-wizard"},
    {"quick_compare_icon", "view-preview"},
    {"search_icon", "edit-find"},
    {"subbar_arrow_down", "go-down"},
    {"tb_compare_icon", "view-split-left-right"},
    {"tb_history_icon", "shallow-history"},
    {"tb_redo_icon", "edit-redo"},
    {"tb_undo_icon", "edit-undo"},
    {"tb_zoom_in_icon", "list-add"},
    {"webIcon", "globe"},

    // Tools
    {"band_icon", "distribute-vertical-center"},
    {"flip_h_icon", "object-flip-horizontal"},
    {"flip_v_icon", "object-flip-vertical"},
    {"btn_brush", "draw-brush"},
    {"btn_erase", "draw-eraser"},
    {"burn_icon", "low-brightness"},
    {"clone_icon", "edit-duplicate"},
    {"crop_icon", "image-crop-symbolic"},
    {"crop_lock", "object-locked"},
    {"crop_unlock", "object-unlocked"},
    {"denoise_icon", "blurfx"},
    {"dodge_icon", "high-brightness"},
    {"erase_icon", "draw-eraser"},
    {"hand", "hand"},
    {"lens_icon", "lensdistortion"},
    {"tb_crop_icon", "image-crop-symbolic"},
    {"transform_icon", "transform-scale"},

    // Layers and masks
    {"adjustment_icon", "adjustlevels"},
    {"brush_mask", "draw-brush"},
    {"bursh_layer_btn", "draw-brush"},
    {"custom_icon", "insert-image"},
    {"gradient_mask", "edit-opacity"},
    {"layer_cell_no_mask", "path-clip-edit"},
    {"layer_off", "view-hidden"},
    {"layer_on", "view-visible"},
    {"luminosity_mask", "contrast"},
    {"mask_functions", "configure"},
    {"mask_menu", "path-mask-edit"},
    {"mask_off", "edit-none"},
    {"radial_mask", "draw-ellipse"},
    {"show_mask", "view-visible"},
    {"stamped_layer_icon", "dialog-layers"},
    {"stamped_layer_icon_selected", "dialog-layers"},

    // Groups of looks, workspaces
    {"all_presets", "view-list-icons"},
    {"black_and_white", "color-mode-black-white"},
    {"custom_preset", "user-identity"},
    {"default", "view-list-details"},
    {"empty", "edit-none"},
    {"essentials", "favorite-favorited"},
    {"favorite_preset", "favorite-favorited"},
    {"get_more_presets", "get-hot-new-stuff"},
    {"landscape", "viewimage"},
    {"portrait", "edit-image-face-show"},
    {"user", "user-identity"},

    // Pointers on the canvas
    {"clon_cursor", "crosshairs"},
    {"cursor-rescale", "transform-scale"},
    {"cursor-resize-n", "transform-move-vertical"},
    {"gr_rotate_icon", "object-rotate-right"},
    {"img_cursor", "transform-move"},
    {"leftright_cursor", "transform-move-horizontal"},
    {"picker_cursor", "color-picker"},
    {"poly_lasso_cursor", "edit-select-lasso"},
};

// Breeze has all icons of the table, and its dark variant shows on our dark panels. The desktop's
// own theme may have neither.
static void useBreezeIcons() { QIcon::setThemeName("breeze-dark"); }
Q_COREAPP_STARTUP_FUNCTION(useBreezeIcons)

QStringList namesOfThemePictures()
{
    QStringList names = iconsOfTheme.keys();
    names.sort();
    return names;
}

QIcon properImageNamed(const QString& name)
{
    for (const char* type : {"svg", "png", "jpg"}) {
        const QString path = appBundle().pathForResource("pictures/" + name, type);
        if (!path.isEmpty())
            return QIcon(path);
    }
    if (iconsOfTheme.contains(name))
        return QIcon::fromTheme(iconsOfTheme[name]);

    for (const QString variant : {"_on", "_hover", "_over"}) {
        if (name.endsWith(variant))
            return properImageNamed(name.chopped(variant.size()));
    }
    return {};
}
