/*
 * Draws the formatting buttons from one table and hands each click to `run`. A click by itself
 * doesn't change a button's pressed look: the caller works out which commands are active at the
 * caret and passes them to `show`.
 */
import { element } from './element';
import { icon, photoIcon } from './icon';
import type { Command } from './messages';

/**
 * `Record` makes a `Command` without an entry a type error. Faces are functions, so each toolbar
 * gets nodes of its own: one node can't stand in two places.
 */
const TOOLS: Record<Command, { label: string; face: () => Node | string }> = {
  heading: { label: 'Заголовок', face: () => 'Aa' },
  bold: { label: 'Жирный', face: () => element('b', {}, 'B') },
  italic: { label: 'Курсив', face: () => element('i', {}, 'I') },
  underline: { label: 'Подчёркнутый', face: () => element('u', {}, 'U') },
  check: { label: 'Чек-лист', face: () => icon('M3 7l2 2 4-4M3 17l2 2 4-4M13 7h8M13 17h8') },
  link: {
    label: 'Вставить ссылку',
    face: () => icon('M9 15l6-6M11 6l1.5-1.5a4.9 4.9 0 0 1 7 7L18 13M13 18l-1.5 1.5a4.9 4.9 0 0 1-7-7L6 11'),
  },
  photo: {
    label: 'Вставить фото',
    face: photoIcon,
  },
};

/**
 * The key order in `TOOLS` sets the order of the buttons, and of the active commands that the
 * editor reports.
 */
export const COMMANDS = Object.keys(TOOLS) as Command[];

export function createToolbar(run: (command: Command) => void) {
  const buttons = COMMANDS.map((command) => {
    const { label, face } = TOOLS[command];
    const button = element(
      'button',
      { type: 'button', 'aria-label': label, 'aria-pressed': 'false' },
      face(),
    );
    button.addEventListener('click', () => run(command));
    return { command, button };
  });
  const bar = element('div', { role: 'toolbar', 'aria-label': 'Форматирование' });
  bar.append(...buttons.map(({ button }) => button));
  // Focus and selection stay in the text, and so the keyboard stays up.
  bar.addEventListener('mousedown', (event) => event.preventDefault());
  return {
    region: element('div', { class: 'tools' }, bar),
    show(pressed: Command[]): void {
      for (const { command, button } of buttons) {
        button.setAttribute('aria-pressed', String(pressed.includes(command)));
      }
    },
  };
}
