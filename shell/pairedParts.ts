import { untilLoaded } from '@/platform/build/untilLoaded';
import { hasPairMark } from '@/platform/storage/pairMark';

/**
 * Loads most of the application, the catalogue included. Somebody who is still signing in doesn't wait for that.
 */
export const loadPairedParts = untilLoaded(() => import('./PairedApp'));

// A browser in which a pair was open before begins to load it now, and not only when the stored session has been read.
if (hasPairMark()) void loadPairedParts();
