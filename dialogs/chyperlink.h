#pragma once

#include <QLabel>

// A label that opens a web address when it is clicked.
class CHyperLink final : public QLabel
{
    Q_OBJECT
public:
    explicit CHyperLink(QWidget *parent = nullptr);

    void setUrl(const QString &url) { m_url = url; }

protected:
    void mousePressEvent(QMouseEvent *event) override;

private:
    QString m_url;
};
