// The page commands: the menus of pages, of entries on generated pages, and of the book.

#include "editor/cprocmenu.h"

#include "album/icontent.h"
#include "content/cbatch.h"
#include "content/ccustomopf.h"
#include "content/cflipdoc.h"
#include "content/cidxeditwidget.h"
#include "content/cp.h"
#include "flp/cflpclipboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMenu>

// A page falls into one of three kinds here: generated, cover or ordinary. Both special kinds need
// content, so a page without content counts as ordinary and gets the commands that hang on isPage.
void CProcMenu::fillPageMenu(QMenu *menu, const CP &page)
{
    const IContent *const content = page.content();
    const bool isGenerated = content && content->Supported("CIdxContent");
    // A cover is known by its place: its parent is the root content of the book's document. The
    // generated kind is ruled out first, so a generated page in that place is not treated as a
    // cover.
    const bool isCover = content && !isGenerated
        && content->getParentContent() == page.document()->document()->rootContent();
    const bool isPage = !isGenerated && !isCover;
    // One source is enough: copied pages, cut pages, or a clipboard text that equals the marker in
    // either case of letters.
    const bool canPaste = !CBatch::m_CopyList.isEmpty() || !CBatch::m_CutList.isEmpty()
        || QGuiApplication::clipboard()->text().toLower() == FlpItemCopied.toLower();

    add(menu, tr("Preview/Play"), &CRepMenu::PreviewPlay, isPage);
    add(menu, tr("Information"), &CRepMenu::Information, isPage);
    addFlipTargets(menu->addMenu(tr("Flip To")), true);
    menu->addSeparator();
    QMenu *const edit = menu->addMenu(tr("Edit"));
    add(edit, tr("Cut Page"), &CRepMenu::CutPage, isPage);
    add(edit, tr("Copy Page"), &CRepMenu::CopyPage, isPage);
    // Paste and Delete ask only that the page is no cover, so they also work on generated pages,
    // while Cut and Copy need an ordinary one.
    add(edit, tr("Paste"), &CRepMenu::Paste, !isCover && canPaste);
    add(edit, tr("Delete Page"), &CRepMenu::DeletePage, !isCover);
    add(menu, tr("Print Page"), &CRepMenu::PrintPage);
    QMenu *const insert = menu->addMenu(tr("Insert"));
    add(insert, tr("Page"), &CRepMenu::InsertPage, !isCover);
    add(insert, tr("Annotation..."), &CRepMenu::Annotate, !isGenerated);
    add(insert, tr("Multi-Media Object..."), &CRepMenu::MultiMediaObject, !isGenerated);
    add(menu, tr("Centerfold"), &CRepMenu::Centerfold, !isCover);
    add(menu, tr("Page Properties..."), &CRepMenu::PageProperties);
    menu->addSeparator();
    QMenu *const batch = menu->addMenu(tr("Batch"));
    add(batch, tr("Batch Select"), &CRepMenu::BatchSelect, isPage);
    add(batch, tr("Batch Deselect"), &CRepMenu::BatchDeselect, isPage);
    add(menu, tr("Auto Flipping"), &CRepMenu::AutoFlipping);
    add(menu, tr("Exit"), &CRepMenu::Exit);
}

void CProcMenu::fillEntryMenu(QMenu *menu, CIdxEditWidget *page)
{
    // The commands refer to the whole batch only when the current entry belongs to it. An entry
    // outside the batch is handled alone, even while others are selected.
    const bool isSelected = CBatch::m_BatchSelected.contains(CBatch::m_CurSelectedContent);
    // With three entries selected and the current one among them this is false; with the current
    // one outside them it is true. A batch of just the current entry also counts as one, though
    // its texts still speak of a selection.
    const bool isOne = !isSelected || CBatch::m_BatchSelected.size() < 2;
    // A page that takes no drops offers neither cutting nor pasting of its entries.
    const bool movable = page->acceptsDrops();

    add(menu, tr("Preview/Play"), &CRepMenu::PreviewPlay, isOne);
    add(menu, tr("Information"), &CRepMenu::Information, isOne);
    addFlipTargets(menu->addMenu(tr("Flip To")), false);
    menu->addSeparator();
    QMenu *const edit = menu->addMenu(tr("Edit"));
    if (isSelected)
        add(edit, tr("Cut Selection"), &CRepMenu::CutSelection, movable);
    else
        add(edit, tr("Cut Page"), &CRepMenu::CutPage, movable);
    // Unlike in the page menu, copied pages and the clipboard do not count here; CutPaste depends
    // on the cut list alone.
    add(edit, tr("Paste"), &CRepMenu::CutPaste, movable && !CBatch::m_CutList.isEmpty());
    // The text changes but the slot does not, whereas cutting has a slot for each case above.
    add(edit, isSelected ? tr("Delete Selection") : tr("Delete Page"), &CRepMenu::DeletePage);
    add(edit, isSelected ? tr("Move Files to...") : tr("Move Page"), &CRepMenu::MovePage);
    // The page widget renames its entry itself, so this action is connected to it directly and its
    // state is set by hand.
    edit->addAction(tr("Rename"), page, &CIdxEditWidget::EditRename)->setEnabled(isOne);
    QMenu *const rotate = menu->addMenu(tr("Rotate"));
    add(rotate, tr("Left by 90\u00B0"), &CRepMenu::Left90);
    add(rotate, tr("Right by 90\u00B0"), &CRepMenu::Right90);
    add(rotate, tr("By 180\u00B0"), &CRepMenu::By180);
    add(rotate, tr("By other angles"), &CRepMenu::OtherAngle);
    add(menu, tr("Size Change"), &CRepMenu::SizeChange);
    add(menu, tr("Print Page"), &CRepMenu::PrintPage, isOne);
    QMenu *const batch = menu->addMenu(tr("Batch"));
    add(batch, tr("Batch Select"), &CRepMenu::BatchSelect, !isSelected);
    add(batch, tr("Batch Deselect"), &CRepMenu::BatchDeselect, isSelected);
    add(batch, tr("Select All"), &CRepMenu::SelectAll);
    add(batch, tr("Deselect All"), &CRepMenu::DeselectAll);
}

void CProcMenu::fillBookMenu(QMenu *menu)
{
    // The targets go straight into this menu instead of a submenu, and no page is needed to fill
    // it.
    addFlipTargets(menu, true);
    menu->addSeparator();
    add(menu, tr("Auto Flipping"), &CRepMenu::AutoFlipping);
    menu->addSeparator();
    add(menu, tr("Exit"), &CRepMenu::Exit);
}
