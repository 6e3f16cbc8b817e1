import type { Page } from 'playwright-core';
import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import type { PairState } from '@/domain/records/pairState';
import { eventually } from '@/e2e/harness/eventually';

export type Control = { role: string; name: string; x: number; y: number };

export type Sight = {
  /** Those that a finger would hit: not covered, not scrolled away, not disabled. */
  controls: Control[];
  /** The last heading that isn't covered. */
  place: string;
  /** Whether the first tab shows, with nothing over it. There the back key leaves the application. */
  home: boolean;
  /** The short message at the edge of the screen. One that tells of a failure is an alert. */
  notice: { text: string; isAlert: boolean } | null;
  /** Whether the application says «Сохраняем…» anywhere. */
  saving: boolean;
};

// A text and not a function: a compiled function may call helpers that the page doesn't have.
const looking = `(async () => {
  const textOf = (element) => element.textContent.replaceAll('\\u00a0', ' ');
  await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
  const reachable = (selector) => [...document.querySelectorAll(selector)].flatMap((element) => {
    if (element.closest('[aria-hidden=true], [aria-disabled=true], [inert]')) return [];
    const box = element.getBoundingClientRect();
    const [left, right] = [Math.max(box.left, 0), Math.min(box.right, innerWidth)];
    const [top, bottom] = [Math.max(box.top, 0), Math.min(box.bottom, innerHeight)];
    if (right - left < 2 || bottom - top < 2) return [];
    const [x, y] = [Math.round((left + right) / 2), Math.round((top + bottom) / 2)];
    if (!element.contains(document.elementFromPoint(x, y))) return [];
    const role = element.matches('input, textarea, iframe') ? 'field' : element.role ?? 'area';
    const name = element.ariaLabel || element.placeholder || textOf(element);
    return [{ role, name: name.trim().slice(0, 60), x, y }];
  });
  const roles = ['button', 'tab', 'radio', 'checkbox', 'switch', 'link', 'slider', 'menuitem', 'option'];
  const notice = document.querySelector('[data-testid=app-notice-host]');
  const others = 'button, input, textarea, iframe, [tabindex="0"], [data-testid=dialogue-message]';
  return {
    controls: reachable(roles.map((role) => '[role=' + role + '], ').join('') + others),
    place: reachable('[role=heading]').at(-1)?.name ?? '',
    home: reachable('[role=tab][aria-selected=true]').some(({ name }) => name.startsWith('Активности')),
    notice: notice && { text: textOf(notice), isAlert: notice.querySelector('[role=alert]') !== null },
    saving: [...document.querySelectorAll('[dir=auto]')].some(
      (text) => text.textContent.startsWith('Сохраняем') && text.checkVisibility() && !text.closest('[aria-hidden=true]')),
    crashed: textOf(document.body).includes('Не удалось открыть экран.'),
  };
})()`;

export async function look(phone: Page): Promise<Sight> {
  const { crashed, ...sight }: Sight & { crashed: boolean } = await phone.evaluate(looking);
  if (crashed) throw new Error('The crash screen shows.');
  return sight;
}

/** Looks for the state and the outbox in React's own tree, so that the application needs no access for tests. */
const reading = `{
  const root = document.getElementById('root');
  const fibers = [root[Object.keys(root).find((key) => key.startsWith('__reactContainer'))].stateNode.current];
  let state, items;
  for (const { memoizedProps, child, sibling } of fibers) {
    const value = memoizedProps?.value;
    if (value?.deviceValues) state = value.state;
    if (value?.subscribe && value.get) items ??= value.get().items;
    if (state && items) break;
    fibers.push(...[child, sibling].filter(Boolean));
  }
  if (!state || !items) throw new Error('The screens have no store.');
  JSON.stringify({ state, items });
}`;

/**
 * The state from which the screens are drawn, and the actions that wait in the outbox. After a start it takes a
 * moment until both are there.
 */
export const behindTheScreens = (phone: Page): Promise<{ state: PairState; items: OutboxItem[] }> =>
  eventually(async () => JSON.parse(await phone.evaluate(reading)));

/** What the phone has stored under keys that begin with `prefix`. */
export const stored = (phone: Page, prefix: string): Promise<Record<string, string>> =>
  phone.evaluate(`new Promise((read) => {
    indexedDB.open('brenta').onsuccess = ({ target: { result: database } }) => {
      const values = database.transaction('values').objectStore('values');
      const keys = IDBKeyRange.bound(${JSON.stringify(prefix)}, ${JSON.stringify(`${prefix}~`)});
      const found = [values.getAllKeys(keys), values.getAll(keys)];
      found[1].onsuccess = () =>
        read(Object.fromEntries(found[0].result.map((key, place) => [key, found[1].result[place]])));
      database.close();
    };
  })`);
