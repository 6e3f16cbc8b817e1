import {
  extractLinkURLs,
  type HttpGet,
  linkHost,
  linkURL,
  loadLinkPreview,
  loadWebLinkPreview,
  notePhotoURI,
  parseLinkPreview,
} from './linkPreview';

const PAGE = 'https://shop.example/cups/1';
const PICTURE = 'data:image/png;base64,iVBORw0KGgo=';

test.each([
  ['  WWW.Example.RU/Путь  ', undefined, 'https://www.example.ru/%D0%9F%D1%83%D1%82%D1%8C'],
  ['HTTP://Example.com', undefined, 'http://example.com/'],
  ['/photo.jpg', PAGE, 'https://shop.example/photo.jpg'],
  ['//cdn.example/photo.jpg', PAGE, 'https://cdn.example/photo.jpg'],
  ['//cdn.example/photo.jpg', undefined, undefined],
  ['example.com', undefined, undefined],
  ['https://me:secret@example.com', undefined, undefined],
  ['ftp://example.com', undefined, undefined],
  ['javascript:alert(1)', PAGE, undefined],
  ['https://example.com/a b', undefined, undefined],
  ['https://', undefined, undefined],
  ['', PAGE, undefined],
])('normalises the link %j against %j', (text, base, expected) => {
  expect(linkURL(text, base)).toBe(expected);
});

test('finds the links of a text without the sentence around them', () => {
  expect(extractLinkURLs('Смотри (https://example.com/Кот_(зверь)), а ещё www.example.org.')).toEqual([
    'https://example.com/%D0%9A%D0%BE%D1%82_(%D0%B7%D0%B2%D0%B5%D1%80%D1%8C)',
    'https://www.example.org/',
  ]);
  const many =
    'http://a.example http://A.example/ http:// http://b.example «http://c.example» http://d.example';
  expect(extractLinkURLs(many)).toEqual(['http://a.example/', 'http://b.example/', 'http://c.example/']);
  expect(extractLinkURLs(many, 1)).toEqual(['http://a.example/']);
  expect(extractLinkURLs(many, 0)).toEqual([]);
});

test.each(['abc😍', 'abc❤️', 'abc:)', 'abc!)', 'abc)))', 'abc((', 'abc.)', 'abc»).'])(
  'what stands right behind a link is no part of it: %s',
  (written) => {
    expect(extractLinkURLs(`«Смотри (https://ozon.ru/t/${written}`)).toEqual(['https://ozon.ru/t/abc']);
  },
);

test.each([
  ['https://a.example/x))', 'https://a.example/x'],
  ['https://a.example/(x))]', 'https://a.example/(x)'],
  ['https://a.example/(x)(', 'https://a.example/(x)'],
  ['https://a.example/x(.)).', 'https://a.example/x(.)'],
])('keeps only the brackets that a link itself has opened', (written, link) => {
  expect(extractLinkURLs(written)).toEqual([link]);
});

test('names a link by its host', () => {
  expect(linkHost('https://www.example.com/a')).toBe('example.com');
  expect(linkHost('просто текст')).toBe('просто текст');
});

test.each(['https://', 'https:', '//', '\u0001//', ' \u0001https:/', 'ht\ntps:/\n/'])(
  'no host is as long as one behind %j, which would take seconds',
  (start) => {
    const written = `${start}${'я'.repeat(300)}`;
    expect(linkURL(written, 'https://a.example/')).toBeUndefined();
    expect(linkHost(written)).toBe(written);
  },
);

test('a path may be longer than any host', () => {
  const path = 'a'.repeat(1000);
  expect(linkURL(path, 'https://a.example/b:c')).toBe(`https://a.example/${path}`);
  expect(linkHost(`https://a.example/${path}`)).toBe('a.example');
});

test.each([
  ['brenta-file:remote/pair-1/a_b.jpg', true],
  ['brenta-file:remote/pair 1/a.jpg', false],
  ['file:///data/user/0/app/files/Brenta-Photos/a.jpg', true],
  ['file:///data/brenta-photos/../secret/brenta-photos/a.jpg', false],
  ['file:///data/brenta-photos/..%2F..%2Fsecret', false],
  ['file:///data/brenta-photos/..', false],
  ['file:///data/other/a.jpg', false],
  [PICTURE, true],
  ['data:image/svg+xml;base64,PHN2Zz4=', false],
  ['data:image/png;base64,"><script>', false],
  ['https://example.com/a.jpg', true],
])('decides whether a note may show the photo %s', (address, accepted) => {
  expect(notePhotoURI(address)).toBe(accepted ? address : undefined);
});

describe('reading a page', () => {
  const data = (value: unknown) => `<script type="application/ld+json">${JSON.stringify(value)}</script>`;

  test('takes title, description and picture from the head', () => {
    const page = `<html><head><!-- <meta property="og:title" content="Старое"> -->
      <base href="//cdn.example/static/">
      <META content='Чашка &amp; блюдце &gt; &#x1F600;&#0;' property=og:title data-x>
      <meta name="twitter:title" content="Второе">
      <meta name=description content="Для <b>двоих</b>,
        с ручкой > без">
      <meta property="og:image" content="cup.jpg">
      </head><body><meta property="og:image:secure_url" content="https://evil.example/a.jpg"></body>`;
    expect(parseLinkPreview(page, PAGE)).toEqual({
      url: PAGE,
      title: 'Чашка & блюдце > 😀',
      description: 'Для двоих, с ручкой > без',
      imageUri: 'https://cdn.example/static/cup.jpg',
      preview: 'ready',
    });
  });

  test('prefers the structured data of the thing itself to that of the site', () => {
    const shop = { '@type': 'Organization', name: 'Магазин', image: '/logo.png' };
    const cup = { '@type': ['Thing', 'Product'], name: 'Чашка', image: [{}, { url: '/cup.png' }] };
    for (const records of [
      [shop, cup],
      [cup, shop],
    ]) {
      const page = `<title>Главная</title><script type="application/ld+json">{</script>${data({ '@graph': records })}`;
      expect(parseLinkPreview(page, PAGE)).toMatchObject({
        title: 'Чашка',
        imageUri: 'https://shop.example/cup.png',
      });
    }
  });

  test('names a page without a title by its host', () => {
    const host = { url: PAGE, title: 'shop.example' };
    expect(parseLinkPreview('<p>Пусто', PAGE)).toEqual({ ...host, preview: 'unavailable' });
    expect(parseLinkPreview('<link rel="icon image_src" href="/a.png">', PAGE)).toEqual({
      ...host,
      imageUri: 'https://shop.example/a.png',
      preview: 'ready',
    });
  });

  test('never leaves half an emoji', () => {
    const title = `${'я'.repeat(179)}😀`;
    const page = `<title>${title}</title><meta name="description" content="&#55357;Кот&#55357;&#56832;\0">`;
    expect(parseLinkPreview(page, PAGE)).toMatchObject({ title: 'я'.repeat(179), description: 'Кот😀' });
  });

  test('survives hostile data', () => {
    const deep = '{"url":'.repeat(30_000);
    const nested = `<script type="application/ld+json">{"image":${deep}1${'}'.repeat(30_000)}}</script>`;
    expect(parseLinkPreview(`${nested}<title>Кот</title>`, PAGE).title).toBe('Кот');
    const types = `{"@type":${'['.repeat(50_000)}${']'.repeat(50_000)},"image":"/a.png"}`;
    const picture = parseLinkPreview(`<script type="application/ld+json">${types}</script>`, PAGE).imageUri;
    expect(picture).toBe('https://shop.example/a.png');
    expect(
      parseLinkPreview('<meta name="constructor"><meta name="__proto__" content="x">', PAGE).preview,
    ).toBe('unavailable');
  });
});

describe('loading a page', () => {
  const fallback = { url: PAGE, title: 'shop.example', preview: 'unavailable' };

  function answer(body: string, type: string, more: { status?: number; url?: string; length?: string } = {}) {
    const headers = new Headers({
      'content-type': type,
      ...(more.length && { 'content-length': more.length }),
    });
    const response = new Response(body, { status: more.status ?? 200, headers });
    Object.defineProperty(response, 'url', { value: more.url ?? '' });
    return jest.fn<ReturnType<HttpGet>, Parameters<HttpGet>>(async () => response);
  }

  test('reads a page against its final address and keeps the one that was asked for', async () => {
    const get = answer(
      '<title>Чашка</title><meta name="image" content="a.png">',
      'text/html; charset=utf-8',
      {
        url: 'https://other.example/new/',
      },
    );
    expect(await loadLinkPreview(PAGE, get)).toEqual({
      url: PAGE,
      title: 'Чашка',
      imageUri: 'https://other.example/new/a.png',
      preview: 'ready',
    });
    expect(get.mock.calls[0]).toMatchObject([
      PAGE,
      { headers: { Accept: 'text/html' }, credentials: 'omit' },
    ]);
  });

  test('shows a linked picture itself', async () => {
    const get = answer('', 'image/png; q=1', { url: 'https://cdn.example/a.png' });
    expect(await loadLinkPreview(PAGE, get)).toEqual({
      url: PAGE,
      title: 'shop.example',
      imageUri: 'https://cdn.example/a.png',
      preview: 'ready',
    });
  });

  test.each<[string, HttpGet]>([
    ['a missing page', answer('<title>Нет</title>', 'text/html', { status: 404 })],
    ['another kind of file', answer('<title>Нет</title>', 'application/pdf')],
    ['a page of many megabytes', answer('<title>Нет</title>', 'text/html', { length: '90000000' })],
    ['a broken connection', () => Promise.reject(new Error('NETWORK'))],
  ])('falls back for %s', async (_, get) => {
    expect(await loadLinkPreview(PAGE, get)).toEqual(fallback);
  });

  test('stops waiting after five seconds, or when nobody wants the preview any more', async () => {
    jest.useFakeTimers();
    const never = jest.fn<ReturnType<HttpGet>, Parameters<HttpGet>>(() => new Promise(() => {}));
    const slow = loadLinkPreview(PAGE, never);
    await jest.advanceTimersByTimeAsync(4_999);
    expect(never.mock.calls[0]?.[1].signal.aborted).toBe(false);
    await jest.advanceTimersByTimeAsync(1);
    expect(await slow).toEqual(fallback);
    expect(never.mock.calls[0]?.[1].signal.aborted).toBe(true);

    const caller = new AbortController();
    const unwanted = loadLinkPreview(PAGE, never, caller.signal);
    caller.abort();
    expect(await unwanted).toEqual(fallback);
    expect(await loadLinkPreview(PAGE, never, caller.signal)).toEqual(fallback);
    expect(jest.getTimerCount()).toBe(0);
    jest.useRealTimers();
  });

  test.each([
    [
      { preview: 'ready', title: '', imageUri: 'javascript:1' },
      { title: 'shop.example', preview: 'ready' },
    ],
    [{ imageUri: PICTURE }, { title: 'shop.example', imageUri: PICTURE, preview: 'ready' }],
    [
      { url: 'https://other.example/', html: '<title>Кот</title><link rel=image_src href=a.png>' },
      { title: 'Кот', imageUri: 'https://other.example/a.png', preview: 'ready' },
    ],
    [{ ...fallback }, fallback],
    [null, fallback],
  ])('lets the own server read the page for a browser: %j', async (reply, expected) => {
    const get = answer(JSON.stringify(reply), 'application/json');
    expect(await loadWebLinkPreview(PAGE, get)).toEqual({ url: PAGE, ...expected });
    expect(get.mock.calls[0]?.[0]).toBe(`/__brenta/link-preview?url=${encodeURIComponent(PAGE)}`);
  });
});
