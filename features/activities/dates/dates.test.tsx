import { act, fireEvent, screen } from '@testing-library/react-native';
import { Image, Linking } from 'react-native';
import { dayStamp, localClock } from '@/domain/base/localTime';
import { calendarDateLabel } from '@/domain/calendar/calendarRules';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { mountScreen } from '@/host/testing/mountScreen';
import { slowLine } from '@/host/testing/slowLine';
import { fileSharing } from '@/platform/files/fileSharing';
import { files } from '@/platform/files/files';
import type { StoreAction } from '@/store/actions';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { DateArticleScreen } from './DateArticleScreen';
import { DateSessionActions } from './DateSessionActions';
import { DateSurpriseDetails } from './DateSurpriseDetails';
import { DateSurpriseForm } from './DateSurpriseForm';
import { firstSurprisePlan, surpriseAction } from './surprisePlan';
import { wishArtwork } from './wishArtwork';

const material = catalogueMaterial('date-tuvora-collection-21-01') as IndexedMaterial;
const options = { reducedMotion: true };
const onClose = jest.fn();
afterEach(() => jest.clearAllMocks());

const button = (name: string | RegExp) => screen.getByRole('button', { name });
const press = (name: string | RegExp) => act(async () => fireEvent.press(button(name)));
async function pressTwice(name: string) {
  const found = button(name);
  await act(async () => {
    fireEvent.press(found);
    fireEvent.press(found);
  });
}
const inOutbox = (actions: StoreAction[], error?: string) =>
  actions.slice(-1).map((action) => ({ id: 'item', action, error }));

describe('the article', () => {
  test('tells the partner of the wish once, and offers to try again when that fails', async () => {
    const line = slowLine(pairState());
    const app = await mountScreen(line.over(<DateArticleScreen {...{ material, onClose }} />), options);
    await pressTwice('Хочу это свидание');
    expect(app.state().messages.map(({ text }) => text)).toEqual([`Хочу это свидание – «${material.title}»`]);
    expect(button('Добавлено в диалог')).toBeDisabled();

    await line.change({ items: inOutbox(app.actions, 'REFUSED') });
    line.retry.mockRejectedValueOnce(new Error('storage'));
    await press('Повторить отправку');
    expect(app.toasts).toEqual(['Не удалось отправить. Попробуй ещё раз.']);

    await line.change({ items: [] });
    await app.partner({ type: 'MESSAGE_DELETE', id: app.state().messages[0]?.id ?? '' });
    expect(button('Хочу это свидание')).toBeEnabled();
  });

  test("of a wish card's date has that card's picture", async () => {
    const made = catalogueMaterial('tabu-G2-40') as IndexedMaterial;
    await mountScreen(<DateArticleScreen material={made} onClose={onClose} />, options);
    const { source } = screen.getByTestId('date-article-cover').findByType(Image).props;
    expect(source).toBe(wishArtwork['G2-14']);
    expect(source).not.toEqual(wishArtwork['G2-39']);
  });

  test('says of a date for adults who sees it, whatever the partner has set', async () => {
    const adult = catalogueMaterial('tabu-G2-40') as IndexedMaterial;
    for (const partner of ['adult', 'unknown'] as const) {
      const state = pairState({ profileAges: { me: 'adult', partner } });
      const article = <DateArticleScreen material={adult} onClose={onClose} />;
      const app = await mountScreen(article, { ...options, state });
      await press('Хочу это свидание');
      expect(app.toasts).toEqual(['18+ видят те, у кого это включено в профиле.']);
    }
  });
});

describe('a secret date', () => {
  test('is sent once, again under the same id when it was lost, and closes when the server has it', async () => {
    const line = slowLine(pairState());
    const app = await mountScreen(line.over(<DateSurpriseForm {...{ material, onClose }} />), options);
    fireEvent.changeText(screen.getByLabelText('Как подготовиться к свиданию'), 'Шарф');
    await pressTwice('Пригласить');
    expect(button('Сохраняем…')).toBeDisabled();

    await line.change({ items: inOutbox(app.actions, 'REFUSED') });
    await press('Повторить');
    const sent = () => app.actions.filter(({ type }) => type !== 'QUESTION_DRAFT');
    expect([line.retry.mock.calls.length, sent().length]).toEqual([1, 1]);

    await line.change({ items: [], phase: 'ready' });
    await press('Повторить');
    expect(sent()).toEqual([expect.objectContaining({ preparation: 'Шарф' }), sent()[0]]);
    expect(onClose).not.toHaveBeenCalled();

    await line.change({ confirmedState: app.state() });
    expect([app.toasts, onClose.mock.calls.length]).toEqual([['Приглашение отправлено'], 1]);
  });

  test('holds nobody up without a connection', async () => {
    const line = slowLine(pairState());
    const app = await mountScreen(line.over(<DateSurpriseForm {...{ material, onClose }} />), options);
    await press('Пригласить');
    await line.change({ items: inOutbox(app.actions), phase: 'offline' });
    expect(app.toasts).toEqual(['Приглашение готово. Отправится, когда появится связь.']);
    expect(onClose).toHaveBeenCalled();
  });

  test('comes back as it was left, but for what has gone by meanwhile', async () => {
    const past = { sending: { day: '2024-02-14', time: '09:00' } };
    const app = await mountScreen(<DateSurpriseForm {...{ material, onClose }} />, {
      ...options,
      deviceValues: { [`draft:surprise-times:${material.id}`]: JSON.stringify(past) },
    });
    await press(calendarDateLabel(firstSurprisePlan(Date.now()).meeting.day, Date.now()));
    await press('Следующий месяц');
    await press(/^15 /);
    await act(async () => screen.rerender(<DateSurpriseForm key="again" {...{ material, onClose }} />));
    await press('Пригласить');
    const [surprise] = app.state().dateSurprises;
    expect(dayStamp(surprise?.scheduledAt)).toMatch(/-15$/);
    expect(surprise?.remindAt).toBe(surprise?.createdAt);
  });

  test('can be sent past midnight, and says why when it no longer can', async () => {
    jest.useFakeTimers({ now: new Date(2027, 1, 13, 23, 50) });
    await mountScreen(<DateSurpriseForm {...{ material, onClose }} />, options);
    await act(async () => jest.setSystemTime(Date.now() + 1_800_000));
    await act(async () => jest.advanceTimersByTime(60_000));
    expect(button('Пригласить')).toBeEnabled();
    // The form has been left open until the next evening.
    await act(async () => jest.setSystemTime(Date.now() + 86_400_000));
    await act(async () => jest.advanceTimersByTime(60_000));
    jest.useRealTimers();
    expect(button('Пригласить')).toBeDisabled();
    expect(screen.getByText('Время встречи уже прошло.')).toBeOnTheScreen();
  });

  const id = '../d1';
  const planned = run(
    pairState(),
    surpriseAction(firstSurprisePlan(Date.now()), { id, materialId: material.id }, Date.now()),
  );

  test.each([
    ['me', true],
    ['partner', false],
  ] as const)('is named to %s: %s', async (activePerson, named) => {
    await mountScreen(<DateSurpriseDetails {...{ id, onClose }} />, { state: { ...planned, activePerson } });
    expect(screen.getByText('Приглашаю на тайное свидание')).toBeOnTheScreen();
    expect(screen.queryByText(material.title, { exact: false }) !== null).toBe(named);
    expect(screen.queryByText('Открыть своё свидание') !== null).toBe(named);
  });

  test('can be read by who has planned it without a way to give it away, and says when it was taken back', async () => {
    const details = <DateSurpriseDetails {...{ id, onClose }} />;
    const app = await mountScreen(details, { ...options, state: planned });
    await press('Открыть своё свидание');
    expect(button('Пригласить на свидание')).toBeOnTheScreen();
    expect(screen.queryByText('Хочу это свидание')).toBeNull();
    await app.dispatch({ type: 'MESSAGE_DELETE', id: `date-surprise:${id}` });
    expect(screen.getByText('Приглашение отменено.')).toBeOnTheScreen();
    expect(screen.queryByText('Добавить в календарь')).toBeNull();
  });

  test('that stands already can be called off where it is planned anew, though its message is gone', async () => {
    const app = await mountScreen(<DateSurpriseForm {...{ material, onClose }} />, {
      ...options,
      state: planned,
    });
    await app.partner({ type: 'MESSAGE_DELETE', id: `date-surprise:${id}` });
    const standing = () => screen.queryAllByText(/^Уже запланировано: /).length;
    await press('Пригласить');
    expect([app.state().dateSurprises.length, standing()]).toEqual([2, 1]);

    await press('Отменить приглашение');
    expect([screen.getByRole('alert').props.children, standing()]).toEqual(['Отменить приглашение?', 1]);
    await press('Отменить приглашение');
    expect(standing()).toBe(0);
    expect(app.state().dateSurprises.map(({ withdrawn }) => withdrawn)).toEqual([true, undefined]);
    expect(app.toasts).toEqual(['Приглашение отправлено', 'Приглашение отменено.']);
  });

  test('is told by the clocks of both when they live apart', async () => {
    const [surprise] = planned.dateSurprises;
    const scheduledAt = Date.parse('2026-12-17T11:17Z');
    const createdAt = scheduledAt - 1;
    const dateSurprises = surprise
      ? [{ ...surprise, createdAt, scheduledAt, timezone: 'Pacific/Kiritimati' }]
      : [];
    await mountScreen(<DateSurpriseDetails {...{ id, onClose }} />, { state: { ...planned, dateSurprises } });
    expect(screen.getByText('18 декабря в 01:17')).toBeOnTheScreen();
    expect(screen.getByText(`По твоим часам: 17 декабря в ${localClock(scheduledAt)}`)).toBeOnTheScreen();
  });

  test('goes into a file in the cache when no calendar opens', async () => {
    jest.spyOn(Linking, 'openURL').mockRejectedValueOnce(new Error('no application'));
    jest.spyOn(files, 'write').mockResolvedValueOnce();
    const open = jest.spyOn(fileSharing, 'open').mockResolvedValueOnce();
    const app = await mountScreen(<DateSurpriseDetails {...{ id, onClose }} />, {
      ...options,
      state: planned,
    });
    await press('Добавить в календарь');
    await press('Outlook');
    expect(app.toasts).toEqual(['Не удалось открыть календарь. Попробуй другой вариант.']);

    await press('Apple Calendar и другие (.ics)');
    expect(decodeURIComponent(open.mock.calls[0]?.[0] ?? '')).toBe(`${files.cache}date-..%2Fd1.ics`);
    expect(screen.queryByText('Outlook')).toBeNull();
  });
});

describe('a date that is held', () => {
  const finish = { type: 'DATE_SESSION_FINISH', id: 'd1' };
  const state = run(pairState(), { type: 'DATE_SESSION_START', id: 'd1', materialId: material.id });
  const captures = () => screen.queryByText('Какой момент этого свидания хочется повторить?') !== null;

  test.each([
    ['me', true],
    ['partner', false],
  ] as const)('and that %s has finished first asks for a moment: %s', async (activePerson, asks) => {
    const line = slowLine(state);
    const article = <DateArticleScreen sessionId="d1" {...{ material, onClose }} />;
    const app = await mountScreen(line.over(article), { ...options, state });
    expect(screen.queryByText('Пригласить на свидание')).toBeNull();
    await pressTwice('Завершить свидание');
    expect(screen.getByText('Свидание состоялось')).toBeOnTheScreen();
    expect(button('Завершаем…')).toBeDisabled();

    await line.change({ items: inOutbox(app.actions) });
    await line.change({ items: [] });
    expect(screen.getByText('Не удалось сохранить завершение.')).toBeOnTheScreen();
    await press('Повторить');
    expect(app.actions).toEqual([finish, finish]);

    await line.change({ confirmedState: run({ ...state, activePerson }, finish) });
    expect([screen.queryByText('Завершаем…'), captures()]).toEqual([null, asks]);
  });

  test('goes on without a connection', async () => {
    const empty = pairState();
    const line = slowLine(empty);
    const block = <DateSessionActions material={material} onPlan={() => {}} />;
    const app = await mountScreen(line.over(block), { ...options, state: empty });
    await press('Начать свидание');
    await line.change({ items: inOutbox(app.actions), phase: 'offline' });
    expect(screen.getByText('Отправится, когда появится связь')).toBeOnTheScreen();
    await press('Завершить свидание');
    await line.change({ items: inOutbox(app.actions) });
    expect(screen.getByText('Свидание состоялось')).toBeOnTheScreen();
  });

  test('can be held again', async () => {
    const block = <DateSessionActions material={material} onPlan={() => {}} />;
    const app = await mountScreen(block, { ...options, state: run(state, finish) });
    await press('Начать свидание');
    expect(screen.getByText('Свидание идёт')).toBeOnTheScreen();
    await press('Завершить свидание');
    expect(app.state().dateSessions.map(({ endedBy }) => endedBy)).toEqual(['me', 'me']);
  });
});
