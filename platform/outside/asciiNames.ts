import { toASCII } from 'punycode';

/**
 * Browsers and the server write a name such as "пример.рф" in ASCII (Punycode). A phone's `URL` leaves it as it is, so
 * that one link would count as two. This mends it.
 */
export function withAsciiNames(PhoneUrl: typeof URL): typeof URL {
  return class extends PhoneUrl {
    constructor(address: string | URL, base?: string | URL) {
      super(address, base);
      const name = this.hostname;
      if (/[^ -~]/.test(name)) this.hostname = toASCII(name.normalize('NFKC').toLowerCase());
    }
  };
}
