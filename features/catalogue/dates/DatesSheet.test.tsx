/*
 * Runs the dates sheet on a mounted screen with a test state, presses its buttons by their
 * accessible names, and checks the callbacks, the stored state and the toasts. The case with two
 * partners goes further: it collects the actions of two separate screens and replays them on one
 * shared state in different orders.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { dayStamp } from '@/domain/base/localTime';
import type { Person } from '@/domain/records/pairState';
import { mountScreen } from '@/host/testing/mountScreen';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { dispatchAndroidBack } from '@/ui/viewport/backRegistry';
import { DatesSheet } from './DatesSheet';

/**
 * Both callbacks write into one array, so a test can check which of them ran, how often and in
 * what order.
 */
async function open(id: string, state = pairState()) {
  const calls: string[] = [];
  const sheet = (
    <DatesSheet id={id} onClose={() => calls.push('close')} onChosen={() => calls.push('chosen')} />
  );
  return { ...(await mountScreen(sheet, { state, reducedMotion: true })), calls };
}

/**
 * The asynchronous act lets the updates that follow a press settle before the next line looks at
 * the screen.
 */
const press = (name: string | RegExp, role = 'button') =>
  act(async () => fireEvent.press(screen.getByRole(role, { name })));
const back = () => act(async () => void dispatchAndroidBack());

// No idea has either id, so both take the same path. The plan lies over the details, and the
// details over the list, so it takes three steps back to close the sheet.
test.each(['all', 'date-gone'])('"%s" is the list, and the way back leads through every page', async (id) => {
  const app = await open(id);
  await press('Дома', 'tab');
  // An idea of another category has to vanish under the tab. Ideas are looked up by title because
  // the list is shuffled.
  expect(screen.queryByText('Экскурсия по чужому прошлому')).toBeNull();
  await press(/Ужин на ковре/);
  await press('Запланировать');
  await back();
  expect(screen.getByRole('button', { name: 'Выбрать' })).toBeOnTheScreen();
  await back();
  expect(screen.queryByTestId('date-gallery')).toBeNull();
  // Two steps back have only left the plan and the details: nothing was saved, and the sheet
  // hasn't asked to be closed.
  expect([app.calls, app.state().sharedEvents]).toEqual([[], []]);
  await back();
  expect(app.calls).toEqual(['close']);
});

test('an idea is planned for tonight, and proposed', async () => {
  const app = await open('date-1');
  await press('Запланировать');
  await press('Сохранить');
  expect(app.state().sharedEvents).toMatchObject([
    { isoDate: dayStamp(), time: '20:00', activity: { kind: 'date', id: 'date-1' } },
  ]);
  expect(app.toasts).toEqual(['Свидание запланировано.']);
  // The details are still open after saving, so the same idea can be proposed as well.
  await press('Выбрать');
  expect(app.state().messages.at(-1)?.invitation).toMatchObject({ dateId: 'date-1' });
  expect(app.calls).toEqual(['chosen']);
});

test('what both plan at once is in the calendar once, and nothing written there is lost', async () => {
  const state = pairState();
  /** What this person's phone sends, which hasn't heard of the partner's plan. */
  const planning = async (person: Person) => {
    const app = await open('date-1', { ...state, activePerson: person });
    await press('Запланировать');
    await press('Сохранить');
    screen.unmount();
    // The leading action sets the person for those after it, so that the replay counts them as
    // this partner's own.
    return [{ type: 'PERSON', person }, ...app.actions];
  };
  const hers = await planning('me');
  const his = await planning('partner');
  const planned = run(state, ...hers, ...his);
  const [plan] = planned.sharedEvents;
  // Both partners' reminders hang on the same event id. Two separate plans would have left two
  // events here.
  const reminder = { [plan?.id ?? '']: { enabled: true, leadMinutes: 60 } };
  expect(planned).toMatchObject({
    sharedEvents: [plan],
    calendarPreferences: { me: reminder, partner: reminder },
    messages: [],
  });
  expect(run(state, ...his, ...hers).sharedEvents).toHaveLength(1);

  // His comes late, and for another hour.
  const note = { type: 'EVENT_SAVE', event: { ...plan, note: 'Купить сыр' } };
  // Only actions that carry an event get the new hour; the others are replayed unchanged. His
  // event has no note, yet hers must survive it.
  const later = his.map((action) =>
    'event' in action ? { ...action, event: { ...plan, time: '21:00' } } : action,
  );
  const { sharedEvents, messages } = run(state, ...hers, note, ...later);
  expect(sharedEvents).toMatchObject([{ time: '21:00', note: 'Купить сыр' }]);
  expect(messages).toMatchObject([{ text: expect.stringMatching(/^Олег: план «.*» перенесён.*21:00/) }]);
});

test('the gallery counts along, and begins anew at another width', async () => {
  await open('date-2');
  const measure = (width: number) =>
    fireEvent(screen.getByTestId('date-gallery'), 'layout', { nativeEvent: { layout: { width } } });
  measure(300);
  // An offset of 900 at width 300 would be index 3. It is held at the last photo, hence 2 of 2.
  fireEvent.scroll(screen.getByLabelText(/фото 1 из 2/), {
    nativeEvent: { contentOffset: { x: 900, y: 0 } },
  });
  expect(screen.getByLabelText('Фото 2 из 2')).toBeOnTheScreen();
  measure(400);
  expect(screen.getByLabelText('Фото 1 из 2')).toBeOnTheScreen();
});
