#pragma once

// Side of the open book, also of a turning leaf.
enum _ESide { SIDE_Left = 0, SIDE_Right = 1, SIDE_Both = 2 };

// Where a leaf travels to.
enum _EFlipDir { FD_ToLeft = 0, FD_ToRight = 1 };

// Why a page's picture is held. Only UC_Print changes anything: the page loads at once.
enum _EUsageContext { UC_Normal = 0, UC_Flip = 1, UC_Listen = 2, UC_Print = 3 };

// Why pages come onto the screen or leave it.
enum _ECausedBy { CB_Navigation = 0, CB_Resize = 2, CB_ClearCache = 3, CB_Reset = 4 };
