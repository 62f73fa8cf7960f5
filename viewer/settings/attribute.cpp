#include "viewer/settings/attribute.h"

#include "Kernel/attributetext.h"
#include "viewer/files/userfolders.h"
#include "viewer/settings/metatable.h"
#include "viewer/settings/quorvexregistry.h"

#include <QFileInfo>

#include <algorithm>
#include <array>
#include <climits>
#include <optional>

// How an attribute behaves.
struct AttributeRule {
    enum Owner { Memory, User, Book, BookWithDefault }; // the last is also kept for the user
    enum Kind { Boolean, Integer, Text, File, Folder };

    const char *name;
    Owner owner;
    Kind kind;
    int number = 0; // default of numbers and booleans
    const char *text = ""; // default of texts
    int minimum = INT_MIN; // of stored numbers
    int maximum = INT_MAX;
    const char *allowed = ""; // words of a book's text
};

namespace
{

using Rule = AttributeRule;

constexpr std::array Rules {
    Rule {"toolbar_menu_left", Rule::User, Rule::Integer},
    Rule {"toolbar_menu_top", Rule::User, Rule::Integer},
    Rule {"toolbar_browser_visible", Rule::User, Rule::Boolean, true},
    Rule {"toolbar_browser_floating", Rule::User, Rule::Boolean},
    Rule {"toolbar_browser_left", Rule::User, Rule::Integer, -1},
    Rule {"toolbar_browser_top", Rule::User, Rule::Integer, -1},
    Rule {"toolbar_address_visible", Rule::User, Rule::Boolean, true},
    Rule {"toolbar_address_floating", Rule::User, Rule::Boolean},
    Rule {"toolbar_address_left", Rule::User, Rule::Integer, -1},
    Rule {"toolbar_address_top", Rule::User, Rule::Integer, -1},
    Rule {"toolbar_standard_visible", Rule::User, Rule::Boolean, true},
    Rule {"toolbar_standard_floating", Rule::User, Rule::Boolean},
    Rule {"toolbar_standard_left", Rule::User, Rule::Integer, -1},
    Rule {"toolbar_standard_top", Rule::User, Rule::Integer, -1},
    Rule {"toolbar_standard_iconsize", Rule::User, Rule::Text, 0, "small"},
    Rule {"grid_show_grid", Rule::User, Rule::Boolean},
    Rule {"grid_size", Rule::User, Rule::Integer, 10, "", 5, 100},
    Rule {"grid_color", Rule::User, Rule::Integer, 0, "", 0},
    Rule {"grid_style", Rule::User, Rule::Integer},
    Rule {"grid_snap_to_grid", Rule::User, Rule::Boolean, true},
    Rule {"ruler_show_ruler", Rule::User, Rule::Boolean},
    Rule {"ruler_outer_color", Rule::User, Rule::Integer, 0, "", 0},
    Rule {"ruler_inner_color", Rule::User, Rule::Integer, 0xC0C0C0, "", 0},
    Rule {"slideshow_use_page_background", Rule::User, Rule::Boolean, true},
    Rule {"slideshow_background_type", Rule::User, Rule::Integer},
    Rule {"slideshow_gradient_style", Rule::User, Rule::Integer, 1004},
    Rule {"slideshow_gradient_start_color", Rule::User, Rule::Integer, 16750848, "", 0},
    Rule {"slideshow_gradient_end_color", Rule::User, Rule::Integer, 0xFFFFFF, "", 0},
    Rule {"slideshow_texture_file_name", Rule::User, Rule::File},
    Rule {"slideshow_texture_tiled", Rule::User, Rule::Boolean},
    Rule {"print_all_quality", Rule::Memory, Rule::Text, 0, "normal"},
    Rule {"print_Single_quality", Rule::Memory, Rule::Text, 0, "normal"},
    Rule {"insert_pages_position", Rule::Memory, Rule::Text, 0, "end"},
    Rule {"standard_direction", Rule::BookWithDefault, Rule::Boolean, true},
    Rule {"cover_overhang_size", Rule::BookWithDefault, Rule::Integer, 3, "", 0, 10},
    Rule {"thumbnail_size", Rule::BookWithDefault, Rule::Text, 0, "large", 0, 0,
          "large medium small"},
    Rule {"page_audio_loop", Rule::Book, Rule::Boolean, true},
    Rule {"play_video_inplace", Rule::Book, Rule::Boolean},
    Rule {"book_background_transparent", Rule::BookWithDefault, Rule::Boolean, true},
    Rule {"showtips", Rule::User, Rule::Boolean, true},
    Rule {"show_start_wizard", Rule::User, Rule::Boolean, true},
    Rule {"insert_as_copy", Rule::User, Rule::Boolean, true},
    Rule {"resample", Rule::User, Rule::Boolean, true},
    Rule {"show_missing_file", Rule::User, Rule::Boolean, true},
    Rule {"extended_selection_box", Rule::User, Rule::Boolean, true},
    Rule {"aspect_ratio", Rule::User, Rule::Boolean, true},
    Rule {"open_last_book", Rule::User, Rule::Boolean},
    Rule {"insert_new_page", Rule::User, Rule::Boolean},
    Rule {"select_object", Rule::User, Rule::Boolean},
    Rule {"overview", Rule::User, Rule::Integer, 100, "", 0},
};
constexpr Rule LastFolder {"", Rule::User, Rule::Folder}; // any name that begins with its group
constexpr Rule Unknown {"", Rule::Memory, Rule::Boolean};

// The names that begin with one of these have a group of their own in the settings file.
constexpr std::array Groups {
    "toolbar_menu", "toolbar_browser", "toolbar_address", "toolbar_standard",
    "grid",         "ruler",           "slideshow",       "last_open_dir"};

struct Place {
    QString key;
    QString name;
};

Place placeOf(const QString &name)
{
    for (const char *group : Groups) {
        const QString prefix = QLatin1String(group) + u'_';
        if (name.startsWith(prefix))
            return {TQuorvexRegistry::OptionsKey(QLatin1String(group)), name.mid(prefix.size())};
    }
    return {TQuorvexRegistry::OptionsKey(), name};
}

const Rule &ruleFor(const QString &name)
{
    if (name.startsWith(QStringLiteral("last_open_dir_")))
        return LastFolder;
    const auto rule = std::find_if(Rules.cbegin(), Rules.cend(), [&](const Rule &rule) {
        return name == QLatin1String(rule.name);
    });
    return rule == Rules.cend() ? Unknown : *rule;
}

std::optional<bool> toBoolean(const QString &text)
{
    if (text.compare(u"true", Qt::CaseInsensitive) == 0)
        return true;
    if (text.compare(u"false", Qt::CaseInsensitive) == 0)
        return false;
    bool isNumber = false;
    const double number = text.toDouble(&isNumber);
    return isNumber ? std::optional(number != 0) : std::nullopt;
}

// The value in the attribute's own kind; invalid when it does not convert.
QVariant converted(const Rule &rule, const QVariant &value)
{
    const bool isBoolean = value.typeId() == QMetaType::Bool;
    switch (rule.kind) {
    case Rule::Boolean: {
        const std::optional<bool> flag = isBoolean ? value.toBool() : toBoolean(value.toString());
        return flag ? QVariant(*flag) : QVariant();
    }
    case Rule::Integer: {
        bool isNumber = false;
        const int number = isBoolean ? -int(value.toBool()) : value.toString().toInt(&isNumber);
        return isBoolean || isNumber ? QVariant(number) : QVariant();
    }
    default:
        return isBoolean ? QString::number(-int(value.toBool())) : value.toString();
    }
}

// A value from outside in the attribute's limits; invalid when it is refused.
QVariant checked(const Rule &rule, const QVariant &value)
{
    if (!value.isValid())
        return value;
    if (rule.kind == Rule::Integer)
        return std::clamp(value.toInt(), rule.minimum, rule.maximum);
    if (rule.kind == Rule::File && !QFileInfo(value.toString()).isFile())
        return {};
    if (*rule.allowed) {
        const QString word = value.toString().toLower();
        const auto words = QString::fromLatin1(rule.allowed).split(u' ');
        return words.contains(word) ? QVariant(word) : QVariant();
    }
    return value;
}

// What a package or a dialog says about a book's attribute.
QVariant bookValue(const Rule &rule, const QVariant &value)
{
    if (rule.kind != Rule::Boolean)
        return checked(rule, converted(rule, value));
    if (value.typeId() == QMetaType::Bool)
        return value;
    const QString text = value.toString();
    return text != u"0" && text.compare(u"no", Qt::CaseInsensitive) != 0;
}

QVariant storedValue(const Rule &rule, const QString &name)
{
    QVariant value = rule.kind == Rule::Boolean ? QVariant(rule.number != 0)
        : rule.kind == Rule::Integer            ? QVariant(rule.number)
                                                : QVariant(QString::fromLatin1(rule.text));
    if (rule.owner == Rule::Memory || rule.owner == Rule::Book)
        return value;
    const Place place = placeOf(name);
    const QString text = TQuorvexRegistry::ReadString(place.key, place.name);
    const QVariant stored = text.isEmpty() ? QVariant() : checked(rule, converted(rule, text));
    return stored.isValid() ? stored : value;
}

void store(const QString &name, const QVariant &value)
{
    const bool isBoolean = value.typeId() == QMetaType::Bool;
    const Place place = placeOf(name);
    TQuorvexRegistry::WriteString(place.key, place.name,
                                  isBoolean ? QString(value.toBool() ? "TRUE" : "FALSE")
                                            : value.toString());
}

bool isBook(const Rule &rule)
{
    return rule.owner == Rule::Book || rule.owner == Rule::BookWithDefault;
}

} // namespace

TAttribute &TAttribute::Instance()
{
    static TAttribute attributes;
    return attributes;
}

TAttribute::Attribute &TAttribute::attribute(const QString &name)
{
    const QString key = name.toLower();
    auto found = m_attributes.find(key);
    if (found == m_attributes.end()) {
        const Rule &rule = ruleFor(name);
        found = m_attributes.emplace(key, Attribute {name, &rule, storedValue(rule, name)}).first;
    }
    return found->second;
}

QVariant TAttribute::GetValue(const QString &name)
{
    const Attribute &found = attribute(name);
    if (found.rule->kind == Rule::Folder && !QFileInfo(found.value.toString()).isDir())
        return GetMyDocumentsFolder();
    return found.value;
}

void TAttribute::SetValue(const QString &name, const QVariant &value)
{
    Attribute &found = attribute(name);
    const Rule &rule = *found.rule;
    const QVariant accepted = isBook(rule) ? bookValue(rule, value) : converted(rule, value);
    if (accepted.isValid())
        found.value = accepted;
    if (rule.owner == Rule::User)
        store(found.name, found.value);
    BookAttributesChanged |= isBook(rule);
}

void TAttribute::SaveDefault(const QString &name, const QVariant &value)
{
    const Rule &rule = *attribute(name).rule;
    const QVariant accepted = checked(rule, converted(rule, value));
    if (rule.owner == Rule::BookWithDefault && accepted.isValid())
        store(name, accepted);
}

void TAttribute::Clear()
{
    m_attributes.clear();
}

void TAttribute::ClearBookAttributes()
{
    std::erase_if(m_attributes, [](const auto &entry) { return isBook(*entry.second.rule); });
}

void TAttribute::ReadBookAttributes(const TMetaTable &package)
{
    for (const Rule &rule : Rules) {
        if (!isBook(rule))
            continue;
        const QString name = QLatin1String(rule.name);
        QString text = package.GetMeta(name);
        const QString word = NextToken(text);
        if (!word.isEmpty())
            SetValue(name, word);
        else if (name == u"standard_direction")
            SetValue(name, true);
    }
    BookAttributesChanged = false;
}
