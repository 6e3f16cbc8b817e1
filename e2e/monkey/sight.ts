import type { Page } from 'playwright-core';

export type Control = { role: string; name: string; x: number; y: number };

export type Sight = {
  /** Those that a finger would hit: not covered, not scrolled away, not disabled. */
  controls: Control[];
  /** The last heading that isn't covered. */
  place: string;
  /** The first tab, with nothing over it: where the back key leaves the application. */
  home: boolean;
  crashed: boolean;
};

// As text, since the page has none of the helpers that a compiled function may call.
const looking = `(async () => {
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
    const name = element.ariaLabel || element.placeholder || element.textContent;
    return [{ role, name: name.trim().slice(0, 60), x, y }];
  });
  const roles = ['button', 'tab', 'radio', 'checkbox', 'switch', 'link', 'slider', 'menuitem', 'option'];
  const others = 'button, input, textarea, iframe, [tabindex="0"], [data-testid=dialogue-message]';
  return {
    controls: reachable(roles.map((role) => '[role=' + role + '], ').join('') + others),
    place: reachable('[role=heading]').at(-1)?.name ?? '',
    home: reachable('[role=tab][aria-selected=true]').some(({ name }) => name.startsWith('Активности')),
    crashed: document.body.textContent.includes('Не удалось открыть экран.'),
  };
})()`;

export const look = (phone: Page): Promise<Sight> => phone.evaluate(looking);

/** What the phone has written down under the key that begins so. */
export async function stored<Value>(phone: Page, prefix: string): Promise<Value | undefined> {
  const text: string | undefined = await phone.evaluate(`new Promise((read) => {
    indexedDB.open('brenta').onsuccess = ({ target: { result: database } }) => {
      const keys = IDBKeyRange.bound(${JSON.stringify(prefix)}, ${JSON.stringify(`${prefix}~`)});
      database.transaction('values').objectStore('values').get(keys).onsuccess = ({ target }) => read(target.result);
      database.close();
    };
  })`);
  return text ? JSON.parse(text) : undefined;
}
