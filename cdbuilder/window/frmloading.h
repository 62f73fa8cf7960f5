#pragma once

#include <QWidget>

namespace cdbuilder
{

// "Loading...", from the start of the program until its first real window shows.
class frmLoading final : public QWidget
{
public:
    frmLoading();

    bool eventFilter(QObject *object, QEvent *event) override;

protected:
    void paintEvent(QPaintEvent *event) override;
};

} // namespace cdbuilder
