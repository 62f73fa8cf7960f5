#pragma once

#include "editor/settings/macbookitems.h"
#include "editor/settings/maclookitems.h"

#include <map>
#include <memory>

// The settings that a new or opened album starts from: built-in defaults, overridden by the user's
// own in section "Options" of the editor's settings file. The items go by the names in
// album/settingsnames.h. GUI thread only.
class CMacAttributeSet
{
public:
    void Clear() { m_items.clear(); }
    CMacAttributeItem *getValue(const QString &key) const; // or null; not to be kept over a Reset
    void setValue(const QString &key, std::unique_ptr<CMacAttributeItem> item); // replaces
    void Remove(const QString &key) { m_items.erase(key); }

    // The item of that class under the key, or null.
    template<class Item> Item *value(const QString &key) const
    {
        return dynamic_cast<Item *>(getValue(key));
    }

    void Reset(); // makes all items anew, as the settings file has them now
    // Makes a background from the text of the settings file. The default picture steps in for a
    // missing text or picture.
    void SetBackground(const QString &value, const QString &defaultPicture, int kind,
                       const QString &name, const QString &key);

    void Save(CCustomOpf *document) const; // into the open album's settings
    void ResetFromOPF(const CCustomOpf *document); // and back

private:
    std::map<QString, std::unique_ptr<CMacAttributeItem>> m_items;
};

// The editor's one set; null before installDefaultSettings.
extern CMacAttributeSet *s_DefaultAttributeSet;

// Makes the set and lets every new and opened album start from what the settings file says then.
// Call it at start-up, when the application folder is known; the set lives until the program ends.
void installDefaultSettings();

// What the Preferences dialog edits: settings of the open album, or the user's defaults.
struct PreferredSettings {
    CBackground frontCover;
    CBackground backCover;
    CBackground leftPage;
    CBackground rightPage;
    CBackground centerfoldPage;
    CBackground book;
    CPageInset pageInset;
    CTextType fileName;
    CTextType pageNumber;
    CMiscellaneous miscellaneous;
    int flippingSpeed;
    int maxActivePages;
    int imageNumber;
};
// "Set All As Default". False when the settings file could not be written.
bool SetAllAsDefault(CMacAttributeSet &set, PreferredSettings settings);
