import { untilLoaded } from '@/platform/build/untilLoaded';
import { hasPairMark } from '@/platform/storage/pairMark';

/**
 * Most of the application, catalogue included. Whoever is on the way in doesn't wait for it. Metro puts whatever two
 * such parts have in common back into what is loaded first, so that another `import()` gains nothing.
 */
export const loadPairedParts = untilLoaded(() => import('./PairedApp'));

// Otherwise it would be asked for only once the stored session and pair have been read.
if (hasPairMark()) void loadPairedParts();
