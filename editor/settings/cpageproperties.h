#pragma once

#include "album/attributeitems.h"

#include <QDialog>

class CFlipdoc;
class CP;
class CPicPreview;
class QLineEdit;
class QRadioButton;

// What one page of the album has of its own: paper, music and place in the book. Edits copies; its
// caller puts them into the page.
class CPageProperties final : public QDialog
{
    Q_OBJECT
public:
    enum Side { Left = -1, NoFixedSide, Right }; // as the page's preferred side

    // A cover keeps its place.
    CPageProperties(const CP &page, bool isCover, QWidget *parent);

    const CBackground &background() const { return m_Background; } // no texture: the album's paper
    QString music() const { return m_Music; } // empty: the album's
    int side() const { return m_Side; }
    bool isCenterfold() const { return m_Centerfold; }

private:
    void makeBackground();
    void makePosition(bool isCover);
    void makeAudio();
    void SetComboButtons(); // all controls follow the values

    void chooseBackgroundColour();
    void chooseTexture();
    void chooseMusic();

    const CP &m_Agent;
    CBackground m_Background;
    QString m_Music;
    int m_Side;
    bool m_Centerfold;

    QRadioButton *PageBgDefault;
    QRadioButton *PageBgColor;
    QRadioButton *PageBgTexture;
    QLineEdit *PageBgTextureFileName;
    CPicPreview *PixmapLabel1;
    QRadioButton *PagePosCenterfold;
    QRadioButton *PagePosLeft;
    QRadioButton *PagePosRight;
    QRadioButton *PagePosNoFixedSide;
    QRadioButton *PageAudioDefault;
    QRadioButton *PageAudioFile;
    QLineEdit *PageAudioFileName;
};
