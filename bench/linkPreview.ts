import { parseLinkPreview } from '@/domain/links/linkPreview';
import type { Result } from './run';

/**
 * Each of these texts is repeated to make a page. A careless regular expression would start anew at each repetition,
 * and search the rest of the page every time.
 */
const HOSTILE_PAGES: Record<string, string> = {
  'comments that never end': '<!--',
  'tags that never end': '<meta <base <link ',
  'one attribute name without end': `<meta ${'a'.repeat(300_000)}`,
  'quotes that never close': `<meta content="a' content='b `,
  'references that never end': '<meta content="&#1<&lt;',
  'titles that never close': '<title>',
  'heads that never close': '</head  ',
  'scripts that never close': '<script type="application/ld+json">',
  'endless white space': '<meta name              ',
  'thousands of data blocks': '<script type="application/ld+json">{"image":{"url":"ftp://a"}}</script>',
};

/** Milliseconds for one reading, taken over enough of them to be measured well. */
function readingTime(page: string): number {
  const start = performance.now();
  let readings = 0;
  let spent = 0;
  while (spent < 10) {
    parseLinkPreview(page, 'https://example.com/');
    readings += 1;
    spent = performance.now() - start;
  }
  return spent / readings;
}

/**
 * The application reads other sites' pages on the thread that also draws. So a page that is three times as long may
 * take at most four times as long.
 */
export function run(): Result[] {
  return Object.entries(HOSTILE_PAGES).map(([name, piece]) => {
    const page = piece.repeat(Math.ceil(300_000 / piece.length));
    let long = Number.POSITIVE_INFINITY;
    let short = Number.POSITIVE_INFINITY;
    for (let round = 0; round < 8; round += 1) {
      long = Math.min(long, readingTime(page.slice(0, 300_000)));
      short = Math.min(short, readingTime(page.slice(0, 100_000)));
    }
    return { name: `link preview, ${name}`, ratio: long / short, limit: 4 };
  });
}
