import { serverNow } from '@/domain/base/clocks';

/** The only way in which the page makes elements. It reads no markup, so a note's text can never become any. */
export function element(
  tag: string,
  attributes: Record<string, string> = {},
  ...children: (Node | string)[]
) {
  const made = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes)) made.setAttribute(name, value);
  made.append(...children);
  return made;
}

/** The element itself or the nearest one around it that matches. */
export function around(node: EventTarget | null | undefined, selector: string): HTMLElement | null {
  const start = node instanceof Element ? node : node instanceof Node ? node.parentElement : null;
  return start?.closest<HTMLElement>(selector) ?? null;
}

export const newId = () =>
  `${serverNow().toString(36)}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`;
