import { fetchFirstPicture } from '@/platform/laterFiles';
import { hasPairMark } from '@/platform/pairMark';

// In a module of its own, before all the others: it comes over the line while they run.
if (!hasPairMark()) fetchFirstPicture();
