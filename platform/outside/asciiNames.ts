import { toASCII } from 'punycode';

/**
 * A phone's `URL` leaves the name "пример.рф" as it is, where browsers and the server write it in ASCII (Punycode): one
 * link would become two.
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
