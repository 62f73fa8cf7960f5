#pragma once

class QString;

// Why the printing system refused the job that this thread sent to a print queue last. Empty when
// it took the job.
QString printQueueError();
