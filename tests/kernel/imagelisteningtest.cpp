/*
 * Checks a registry that gives each listener a numbered slot, and the masks that pages use to
 * remember whom to tell. A listener's slot is its bit in the mask, so Broadcast needs only the
 * mask and the registry to find its targets. The stub listener counts the calls it gets.
 */
#include "Kernel/cimagelisteningmgr.h"
#include "Kernel/iimagelistener.h"

#include <QTest>

namespace
{

class Listener final : public IImageListener
{
public:
    void OnImageChange(ILoadAgent *) override { ++changes; }
    int ImageListenerHandle() const override { return slot; }
    bool DoHighPriorityIdleProcessing() override { return false; }

    int slot = -1;
    int changes = 0;
};

} // namespace

class ImageListeningTest : public QObject
{
    Q_OBJECT
private slots:
    void slotsAreReused()
    {
        CImageListeningMgr registry;
        Listener a, b, c;
        QCOMPARE(registry.RegisterListener(&a), 0);
        QCOMPARE(registry.RegisterListener(&b), 1);
        registry.UnRegisterListener(0);
        QCOMPARE(registry.RegisterListener(&c), 0);
        registry.UnRegisterListener(0);
        // Slot 0 is free, but c itself has just left it. Given back to c, a stale bit would reach
        // it again.
        QCOMPARE(registry.RegisterListener(&c), 2); // pages may still hold its old bit
    }

    void reachesThoseInTheMask()
    {
        CImageListeningMgr registry;
        Listener listeners[34];
        for (Listener &listener : listeners)
            listener.slot = registry.RegisterListener(&listener);
        int mask = 0;
        QVERIFY(registry.AddListener(mask, &listeners[1]));
        QVERIFY(!registry.AddListener(mask, &listeners[1]));
        QVERIFY(registry.AddListener(mask, &listeners[31]));
        // A mask has 32 bits, so slot 31 is the last that fits.
        QVERIFY(!registry.AddListener(mask, &listeners[33])); // no room in a mask
        registry.Broadcast(mask, nullptr);
        // The bit stays in the mask, but the empty slot is skipped: listener 1 stays at one change
        // while 31 gets its second.
        registry.UnRegisterListener(1);
        registry.Broadcast(mask, nullptr);
        QCOMPARE(listeners[1].changes, 1);
        QCOMPARE(listeners[31].changes, 2);
        QCOMPARE(listeners[33].changes, 0);
        QVERIFY(registry.RemoveListener(mask, &listeners[31]));
        // Only bit 1 is left, and 1 << 1 is 2.
        QCOMPARE(mask, 2);
    }
};
QTEST_APPLESS_MAIN(ImageListeningTest)
#include "imagelisteningtest.moc"
