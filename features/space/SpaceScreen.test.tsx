/*
 * Mounts the whole space screen on a fixed pair state and drives it as the app around it would, by
 * handing it targets to open, and as its two people would, by presses and typed text. `Host`
 * stands between the tests and the screen: it keeps the current target in a watched state and
 * clears it when the screen reports it closed. `mountSpace` returns what a test steers with
 * (`ask`, `partner`) and what it looks at afterwards (`target`, `toasts`, `actions`, `state`). A
 * test mounts first, asks or presses next, and then checks both what is on screen and whether the
 * target is still held.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { useSyncExternalStore } from 'react';
import { createWatchedState } from '@/domain/base/watchedState';
import type { Note } from '@/domain/records/notes';
import { savedMomentId } from '@/domain/space/savedMomentId';
import type { SpaceTarget } from '@/host/tabs/openRequests';
import { mountScreen } from '@/host/testing/mountScreen';
import type { StoreAction } from '@/store/actions';
import { pairState } from '@/store/testing/pairState';
import { SpaceScreen } from './SpaceScreen';
import { wish } from './wishes/testing/wish';

/**
 * Five entries, because a note card shows three of them and sums up the remaining two.
 */
const checks = ['Хлеб', 'Чай', 'Сыр', 'Мёд', 'Соль'].map((text) => ({ text, done: false }));
const list: Note = { id: 'list', title: 'Продукты', text: '', color: '#403022', checks };
const activity = { kind: 'game', id: 'tic-tac-toe', title: 'Крестики-нолики' } as const;
/**
 * The ids matter: the tables below name `photo`, `plan`, `secret` and `sea` as existing records,
 * while `gone` matches none. The private note copies the checks of the first, so if it showed by
 * mistake, its checkboxes would upset the count.
 */
const state = pairState({
  notes: [list, { ...list, id: 'secret', title: 'Подарок', visibility: 'private', owner: 'partner' }],
  wishes: [wish({ firstSharedDay: '2025-03-08' }), wish({ id: 'bike', title: 'Велосипед' })],
  memories: [{ id: 'photo', title: '', date: '2025-03-08', imageKey: 'city' }],
  sharedEvents: [{ id: 'plan', title: 'Вечер игр', date: '', isoDate: '2031-03-01', activity }],
});

/**
 * The async `act` lets effects and promises started by the press settle before the test goes on.
 * `getByRole` throws if no element or more than one matches, so a press also proves that its
 * target is on screen.
 */
const press = (name: string | RegExp, role = 'button') =>
  act(async () => fireEvent.press(screen.getByRole(role, { name })));

type HostProps = {
  host: ReturnType<typeof createWatchedState<{ target?: SpaceTarget }>>;
  onLaunch: () => void;
};

function Host({ host, onLaunch }: HostProps) {
  const { target } = useSyncExternalStore(host.subscribe, host.get);
  // The screen can't clear the target itself. An undefined target after an `ask` therefore shows
  // that `onCloseTarget` was called.
  const close = () => host.change({ target: undefined });
  return (
    <SpaceScreen
      visited
      openTarget={target}
      onCloseTarget={close}
      onLaunch={onLaunch}
      onShare={() => {}}
      onNoteSent={() => {}}
    />
  );
}

/** Under a main screen that holds the target until it is reported closed. */
async function mountSpace() {
  const host = createWatchedState<{ target?: SpaceTarget }>({});
  const onLaunch = jest.fn();
  // Numbers the requests, so that asking twice for the same record still hands the screen a new
  // target.
  let serial = 0;
  return {
    ...(await mountScreen(<Host host={host} onLaunch={onLaunch} />, { state, reducedMotion: true })),
    onLaunch,
    // A function, not a value, because the target changes after mounting.
    target: () => host.get().target,
    // Without an argument it withdraws the target, as if the host had closed it. The serial goes
    // up just for real targets.
    ask: (target?: Omit<SpaceTarget, 'serial'>) =>
      act(async () => host.change({ target: target && { ...target, serial: ++serial } })),
  };
}

// The columns are the kind, the id, the sub-tab selected afterwards and the toasts. The private
// note of the partner differs from a missing one: it leads to the notes page and says nothing, so
// its existence isn't reported as a loss.
test.each<[SpaceTarget['kind'], string, string, string[]]>([
  ['wish', 'gone', 'Моменты', ['Этого желания больше нет.']],
  ['wish-day', '', 'Моменты', []],
  ['note', 'gone', 'Моменты', ['Этой заметки больше нет.']],
  ['note', 'secret', 'Заметки', []],
  ['memory', 'gone', 'Моменты', ['Этот момент больше недоступен.']],
  ['saved-moment', 'gone', 'Моменты', ['Этот момент больше недоступен.']],
  ['calendar', 'gone', 'Моменты', ['Этого напоминания больше нет.']],
  ['calendar', '', 'Моменты', []],
])('a target for the %s "%s" opens nothing and is closed at once', async (kind, id, subTab, told) => {
  const space = await mountSpace();
  await space.ask({ kind, id });
  expect(space.target()).toBeUndefined();
  expect(screen.getByRole('tab', { name: subTab, selected: true })).toBeOnTheScreen();
  expect(space.toasts).toEqual(told);
});

// The third column is a label that can be found while the record is open, and the fourth is the
// deletion that the partner then makes.
test.each<[SpaceTarget['kind'], string, string, StoreAction]>([
  ['wish', 'sea', 'Это сбылось!', { type: 'WISH_DELETE', id: 'sea' }],
  ['memory', 'photo', 'Удалить момент', { type: 'MEMORY_DELETE', id: 'photo' }],
  ['calendar', 'plan', 'Изменить', { type: 'EVENT_DELETE', id: 'plan' }],
])(
  'an open %s goes with its target, and takes the target along when it is deleted',
  async (kind, id, shown, deletion) => {
    const space = await mountSpace();
    await space.ask({ kind, id });
    // First way to close: the host drops the target while the record still exists, so the sheet
    // has to follow.
    await space.ask(undefined);
    expect(screen.queryByLabelText(shown)).toBeNull();

    // Second way: the record goes first, and the screen has to report the target closed and tell
    // the person why.
    await space.ask({ kind, id });
    expect(screen.getByLabelText(shown)).toBeOnTheScreen();
    expect(space.target()).toBeDefined();
    space.partner(deletion);
    expect(screen.queryByLabelText(shown)).toBeNull();
    expect(space.target()).toBeUndefined();
    // The pattern fits both endings in use, «больше нет» and «больше недоступен», and the array
    // demands exactly one toast.
    expect(space.toasts).toEqual([expect.stringMatching(/больше не/)]);
  },
);

test.each<[SpaceTarget['kind'], string, string, StoreAction]>([
  ['wish', 'sea', 'Название желания', { type: 'WISH_DELETE', id: 'sea' }],
  ['calendar', 'plan', 'Название', { type: 'EVENT_DELETE', id: 'plan' }],
])('what is typed into a %s outlives its deletion by the partner', async (kind, id, field, deletion) => {
  const space = await mountSpace();
  await space.ask({ kind, id });
  await press('Изменить');
  fireEvent.changeText(screen.getByLabelText(field), 'В горы');
  space.partner(deletion);
  // Gives effects that follow the deletion time to run. Without it, an editor that closes a moment
  // later would go unnoticed.
  await act(async () => {});
  expect(screen.getByDisplayValue('В горы')).toBeOnTheScreen();
});

// The target is closed at once, yet the page stays narrowed to that day, so the day has to be
// remembered apart from the target. Pressing the tab that is already selected lifts the limit.
test('the wishes of one day show alone until all are asked for', async () => {
  const space = await mountSpace();
  await space.ask({ kind: 'wish-day', id: 'digest', wishAuthor: 'me', wishDay: '2025-03-08' });
  expect(space.target()).toBeUndefined();
  expect(screen.getByText('Аня · 8 марта 2025')).toBeOnTheScreen();
  expect(screen.queryByText('Велосипед')).toBeNull();
  await press('Желания', 'tab');
  expect(screen.getByText('Велосипед')).toBeOnTheScreen();
});

test('a plan starts its activity once its sheet has closed', async () => {
  const space = await mountSpace();
  // The mock returns the target held at the moment of launch. The last expectation thus checks the
  // order: the target has to be cleared before `onLaunch` runs.
  space.onLaunch.mockImplementation(space.target);
  await space.ask({ kind: 'calendar', id: 'plan' });
  await press('Крестики-нолики');
  expect(space.onLaunch).toHaveBeenCalledWith(activity);
  expect(space.onLaunch).toHaveReturnedWith(undefined);
});

test('a list is ticked on its card, and the private note of the partner has none', async () => {
  const space = await mountSpace();
  await press('Заметки', 'tab');
  expect(space.deviceValues.get('space-tab')).toBe('note');
  expect(screen.queryByText('Подарок')).toBeNull();
  // Three of the five entries are on the card. With the private note showing as well there would
  // be more.
  expect(screen.getAllByRole('checkbox')).toHaveLength(3);
  await press('Чай', 'checkbox');
  expect(screen.getByRole('checkbox', { name: 'Чай', checked: true })).toBeOnTheScreen();
  expect(screen.getByText('Ещё 2')).toBeOnTheScreen();
});

test('a long answer unfolds, the missing one is added, and a held moment is deleted', async () => {
  const space = await mountSpace();
  const source = { kind: 'wish', id: 'sea' } as const;
  space.partner({ type: 'WISH_TOGGLE', id: 'sea' });
  // At 501 characters the answer is long enough to be folded, which the press on «Ещё» relies on.
  space.partner({ type: 'MOMENT_SAVE', source, answer: 'а'.repeat(501), photos: [] });
  await press('Ещё');
  expect(screen.getByText('Свернуть')).toBeOnTheScreen();

  await press('Добавить свой ответ');
  fireEvent.changeText(screen.getByLabelText('Твой ответ о моменте'), 'Волны');
  await press('Сохранить');
  expect(space.actions.at(-1)).toEqual({
    type: 'MOMENT_ANSWER',
    id: savedMomentId(source),
    answer: 'Волны',
    before: '',
  });

  // The moment also holds the answer of the partner. Deleting it from one's own answer removes the
  // whole record, not just that half.
  fireEvent(screen.getByText('Волны'), 'longPress');
  await press('Удалить');
  expect(space.state().savedMoments).toEqual([]);
});
