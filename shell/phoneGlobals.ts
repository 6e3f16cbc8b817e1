import { installPhoneUrl } from '@/platform/outside/phoneUrl';
import { installPhoneCrypto } from '@/platform/running/phoneCrypto';

// A module of its own, since the entry runs all its imports before its own first line, and those may need these two.
installPhoneCrypto();
installPhoneUrl();
