#pragma once

#include "content/flipenums.h"

class CFlip;
class CFlipImage;
class CP;
struct CPageParameters;

// What turning leaves need of the book view. Always called on the GUI thread; the animation thread
// waits meanwhile, so that leaves and their pictures may be changed.
class IFlipStage
{
public:
    virtual ~IFlipStage() = default;

    virtual int getDefaultSpeed() const = 0; // ms that a leaf takes for the whole way

    virtual void PreparePageParam(CPageParameters &record, int page, bool forFlip) = 0;
    virtual CP *AddImageListener(const CPageParameters &page) = 0;
    virtual void RemoveImageListener(CP *agent) = 0;

    // Makes the picture of a leaf's page, or brings it up to date with the page's image, labels
    // included. True when it changed. Asked for every leaf after every frame: compare stamps first.
    virtual bool RefreshLeafPage(CPageParameters &page) = 0;

    // A leaf has begun to turn from that side; this also redraws the base under the leaves.
    virtual void NotifyFlipLifting(CFlip &leaf, _ESide side) = 0;
    // A leaf has come to rest on that side and is about to be deleted.
    virtual void NotifyFlipLanding(CFlip &leaf, _ESide side) = 0;
    virtual void RedrawBase() = 0; // the book under the leaves if it changed, and SwapBackBuffer

    // A page's label on the image in which the page's top left corner is (x, y).
    virtual void DrawPageNumber(const CPageParameters &page, CFlipImage &image, int x,
                                int y) const = 0;
    virtual void DrawPageFileName(const CPageParameters &page, CFlipImage &image, int x,
                                  int y) const = 0;
};
