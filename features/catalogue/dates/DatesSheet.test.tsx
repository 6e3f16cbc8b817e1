import { act, fireEvent, screen } from '@testing-library/react-native';
import { dayStamp } from '@/domain/base/localTime';
import { mountScreen } from '@/host/testing/mountScreen';
import { dispatchAndroidBack } from '@/ui/viewport/backRegistry';
import { DatesSheet } from './DatesSheet';

async function open(id: string) {
  const calls: string[] = [];
  const sheet = (
    <DatesSheet id={id} onClose={() => calls.push('close')} onChosen={() => calls.push('chosen')} />
  );
  return { ...(await mountScreen(sheet, { reducedMotion: true })), calls };
}

const press = (name: string | RegExp, role = 'button') =>
  act(async () => fireEvent.press(screen.getByRole(role, { name })));
const back = () => act(async () => void dispatchAndroidBack());

test.each(['all', 'date-gone'])('"%s" is the list, and the way back leads through every page', async (id) => {
  const app = await open(id);
  await press('Дома', 'tab');
  expect(screen.queryByText('Экскурсия по чужому прошлому')).toBeNull();
  await press(/Ужин на ковре/);
  await press('Запланировать');
  await back();
  expect(screen.getByRole('button', { name: 'Выбрать' })).toBeOnTheScreen();
  await back();
  expect(screen.queryByTestId('date-gallery')).toBeNull();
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
  await press('Выбрать');
  expect(app.state().messages.at(-1)?.invitation).toMatchObject({ dateId: 'date-1' });
  expect(app.calls).toEqual(['chosen']);
});

test('the gallery counts along, and begins anew at another width', async () => {
  await open('date-2');
  const measure = (width: number) =>
    fireEvent(screen.getByTestId('date-gallery'), 'layout', { nativeEvent: { layout: { width } } });
  measure(300);
  fireEvent.scroll(screen.getByLabelText(/фото 1 из 2/), {
    nativeEvent: { contentOffset: { x: 900, y: 0 } },
  });
  expect(screen.getByLabelText('Фото 2 из 2')).toBeOnTheScreen();
  measure(400);
  expect(screen.getByLabelText('Фото 1 из 2')).toBeOnTheScreen();
});
