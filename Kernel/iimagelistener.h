#pragma once

class ILoadAgent;

// Wants to hear when the picture of a page changes; the book view implements it. GUI thread.
class IImageListener
{
public:
    virtual ~IImageListener() = default;

    virtual void OnImageChange(ILoadAgent *page) = 0;
    virtual int ImageListenerHandle() const = 0; // its slot in the listener registry
    virtual bool DoHighPriorityIdleProcessing() = 0; // true when it did some work
};
