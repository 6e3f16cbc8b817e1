import { fetchFirstPicture } from '@/platform/build/laterFiles';
import { hasPairMark } from '@/platform/storage/pairMark';

// Somebody new sees the picture of the welcome page first. This module runs before most others, so that the browser
// fetches the picture while they run.
if (!hasPairMark()) fetchFirstPicture();
