import { installPhoneUrl } from '@/platform/outside/phoneUrl';
import { installPhoneCrypto } from '@/platform/running/phoneCrypto';

// Modules that the application imports at its start may need `crypto` and `URL`. So these calls have a module of their
// own, which is imported before all others.
installPhoneCrypto();
installPhoneUrl();
