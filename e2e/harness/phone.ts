import type { Session } from '@supabase/supabase-js';
import type { BrowserContext, BrowserContextOptions, Page } from 'playwright-core';
import { chunkedStorage } from '@/cloud/client/chunkedStorage';
import { sessionKey } from '@/cloud/client/cloudProject';
import { settings } from '@/platform/build/settings';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { albumSize, keepPictures } from './album';
import type { Line } from './backEnd';
import { setChance } from './chance';
import { setClock } from './clock';
import { noteFaults } from './faults';

export const ZONE = 'Europe/Moscow';
/** How long a journey waits for anything, in milliseconds. */
export const PATIENCE = 30_000;
export const POSITION = { latitude: 55.7298, longitude: 37.6011 };

export type PhoneOptions = BrowserContextOptions & {
  path?: string;
  line?: Line;
  /** The session of somebody who has signed in on this phone earlier. */
  session?: Session;
  /** What the phone's storage holds before the first start, by key. */
  stored?: Record<string, string>;
  /** Starts sooner the next time, since the browser keeps what it has compiled. Takes a browser of its own. */
  keepsScripts?: boolean;
};

export type Phone = { page: Page; faults: string[] };

/**
 * Replaces the browser's speech, and reports at once that a text has been spoken. Without an installed voice, the
 * browser may never report that.
 */
const briefSpeech = `speechSynthesis.speak = (utterance) => setTimeout(() => {
  for (const type of ['start', 'end']) utterance.dispatchEvent(new SpeechSynthesisEvent(type, { utterance }));
})`;

/**
 * A journey presses faster than any person, and the application ignores a press at a control that has only just come.
 * So for the page, each press of the mouse or a key comes at least a second after the one before.
 *
 * There is no such pause before a finger's touch, before the second click of a double click, and before the Enter of
 * the number pad, with which a journey tests two quick presses. If a slow machine makes the second click of a double
 * click come too late, the page is told that it came a tenth of a second after the first.
 */
const presses = `{
  let later = 0;
  let pressed = 0;
  for (const type of ['mousedown', 'click', 'keydown']) addEventListener(type, (event) => {
    if (type === 'keydown' && event.code !== 'NumpadEnter') later += 1000;
    if (type === 'mousedown' && !event.sourceCapabilities?.firesTouchEvents) {
      if (event.detail === 1) later += 1000;
      else if (event.timeStamp + later > pressed + 700) later = pressed + 100 - event.timeStamp;
      pressed = event.timeStamp + later;
    }
    const time = event.timeStamp + later;
    Object.defineProperty(event, 'timeStamp', { value: time });
  }, true);
}`;

/** @param number tells the phones of a journey apart, so that each gets random numbers of its own */
export async function newPhone(
  open: (options: BrowserContextOptions) => Promise<BrowserContext>,
  number: number,
  options: BrowserContextOptions,
): Promise<Phone> {
  const context = await open({
    viewport: { width: 412, height: 915 },
    locale: 'ru-RU',
    timezoneId: ZONE,
    // With less motion, a new page takes the place of the last one at once.
    reducedMotion: 'reduce',
    permissions: ['clipboard-read', 'clipboard-write', 'notifications', 'microphone', 'geolocation'],
    geolocation: POSITION,
    ...albumSize,
    ...options,
  });
  context.setDefaultTimeout(PATIENCE);
  const page = await context.newPage();
  keepPictures(page);
  // `getByText` finds only what a person sees: no messages of a hidden dialogue, and no texts for screen readers
  // (`announce`), which the browser counts as visible.
  const getByText = page.getByText.bind(page);
  const shown = page.locator(':not([aria-live] > p)');
  page.getByText = (...wanted) =>
    getByText(...wanted)
      .filter({ visible: true })
      .and(shown);
  await context.addInitScript(setClock);
  await page.addInitScript(briefSpeech);
  await page.addInitScript(presses);
  await page.addInitScript(setChance(number));
  return { page, faults: noteFaults(page) };
}

/** Fills the phone's storages before the application has started for the first time. */
export async function prepare(page: Page, url: string, { session, stored = {} }: PhoneOptions) {
  const secure = memoryStorage();
  if (session) await chunkedStorage(secure).setItem(sessionKey(settings.cloud), JSON.stringify(session));
  const secrets = await Promise.all(
    (await secure.keys()).map(async (key) => [key, await secure.getItem(key)]),
  );

  // A page of the same address, so that it has the same storages, but without the application.
  await page.goto(`${url}/__brenta/health`);
  const databases = { brenta: Object.entries(stored), 'brenta-secure': secrets };
  await page.evaluate(`Promise.all(Object.entries(${JSON.stringify(databases)}).map(([name, entries]) =>
    new Promise((written, failed) => {
      const request = indexedDB.open(name);
      request.onupgradeneeded = () => request.result.createObjectStore('values');
      request.onerror = () => failed(request.error);
      request.onsuccess = () => {
        const transaction = request.result.transaction('values', 'readwrite');
        for (const [key, value] of entries) transaction.objectStore('values').put(value, key);
        transaction.oncomplete = () => written(request.result.close());
        transaction.onabort = () => failed(transaction.error);
      };
    })))`);
}

/** Runs a script in the page now, and after every reload. */
export async function install(phone: Page, script: string) {
  await phone.addInitScript(script);
  await phone.evaluate(script);
}

/**
 * Makes every storage of the browser fail, as when a person has blocked site data. The errors are those of Chromium and
 * Firefox.
 */
export const blockStorage = (phone: Page) =>
  phone.addInitScript(`{
    const refuse = (name, message) => () => { throw new DOMException(message, name); };
    const access = refuse('SecurityError', 'Access is denied for this document.');
    for (const name of ['localStorage', 'sessionStorage']) Object.defineProperty(window, name, { get: access });
    IDBFactory.prototype.open = refuse('UnknownError', 'The user denied permission to access the database.');
    const { prototype } = LockManager;
    prototype.request = prototype.query = async () => refuse('SecurityError', 'The request was denied.')();
    globalThis.BroadcastChannel = function () { access(); };
  }`);

/** Fills the phone's storage until the returned function is called. */
export async function fillStorage(phone: Page): Promise<() => Promise<unknown>> {
  await phone.evaluate(`{
    const { put } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.put = () => { throw new DOMException('Full', 'QuotaExceededError'); };
    globalThis.makeRoom = () => { IDBObjectStore.prototype.put = put; };
  }`);
  return () => phone.evaluate('makeRoom()');
}

/** The application goes to the background, or comes back, or both in a row. */
export const setVisibility = (phone: Page, ...states: DocumentVisibilityState[]) =>
  phone.evaluate(`for (const value of ${JSON.stringify(states)}) {
    Object.defineProperty(document, 'visibilityState', { value, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  }`);

/**
 * Lets a phone travel: the returned function takes it to another time zone. The phone has to be opened without a
 * `timezoneId`, which could not be changed.
 */
export async function traveller(phone: Page) {
  const system = await phone.context().newCDPSession(phone);
  return async (zone: string) => {
    // The browser takes another zone only once the last one has been cleared.
    for (const timezoneId of ['', zone]) await system.send('Emulation.setTimezoneOverride', { timezoneId });
    await setVisibility(phone, 'hidden', 'visible');
  };
}

/** What the console says while there is no connection. */
export const ofLostConnection = /net::ERR_|Failed to fetch|^WebSocket connection/;
