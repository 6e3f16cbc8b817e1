import { installPhoneUrl } from '@/platform/outside/phoneUrl';
import { installPhoneCrypto } from '@/platform/running/phoneCrypto';

// In a module of its own: an entry runs its imports before its first line.
installPhoneCrypto();
installPhoneUrl();
