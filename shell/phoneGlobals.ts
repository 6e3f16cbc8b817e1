import { installWebCrypto } from '@/platform/webCrypto';
import { installWebUrl } from '@/platform/webUrl';

// In a module of its own: an entry runs its imports before its first line.
installWebCrypto();
installWebUrl();
