#pragma once

#include <QDialog>
#include <QLabel>

namespace cdbuilder
{

class CImplCindral;

// A text that rises, and tells more in another label, while the mouse is over it.
class CLabel final : public QLabel
{
    Q_OBJECT
public:
    CLabel(const QString &text, const QString &tip, QLabel *tipsLabel, QWidget *parent);

    void setHover(bool on); // whether it takes notice of the mouse
    bool isHovered() const { return m_isHovered; }
    void setPressed(bool on);

protected:
    void enterEvent(QEnterEvent *event) override;
    void leaveEvent(QEvent *event) override;

private:
    void setHovered(bool on);

    QString m_tip;
    QLabel *m_tipsLabel;
    bool m_isHoverOn = true;
    bool m_isHovered = false;
};

// The wizard for a CD with one album: three steps that may be taken before it is burned.
class frmLaunch final : public QDialog
{
    Q_OBJECT
public:
    frmLaunch(CImplCindral *shelf, const QString &album, QWidget *parent);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    struct Step {
        CLabel *label;
        void (frmLaunch::*run)();
    };

    void addStep(const char *picture, int y, CLabel *label, void (frmLaunch::*run)());
    const Step *stepAt(const QPoint &place) const; // null on a label's border
    void setOptions();
    void setTitle();
    void preview();

    CImplCindral *m_shelf;
    QString m_album; // its name on the shelf
    QList<Step> m_steps;
};

} // namespace cdbuilder
