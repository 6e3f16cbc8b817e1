import { fetchFirstPicture } from '@/platform/build/laterFiles';
import { hasPairMark } from '@/platform/storage/pairMark';

// In a module of its own, before all the others: it comes over the line while they run.
if (!hasPairMark()) fetchFirstPicture();
