import { act, fireEvent, screen } from '@testing-library/react-native';
import { cloudCall } from '@/cloud/deviceCloud';
import { aiConsentPreferences, emptyAiPreferences } from '@/domain/ai/aiConsent';
import { collectAiSources } from '@/domain/ai/aiSources';
import type { AiCard } from '@/domain/records/ai';
import { mountScreen } from '@/host/testing/mountScreen';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { AiSelectionEntry } from './AiSelectionEntry';
import { aiExplanationText } from './aiExplanation';

jest.mock('@/cloud/deviceCloud', () => ({
  ...jest.requireActual('@/cloud/deviceCloud'),
  cloudCall: jest.fn(),
}));

const all = aiConsentPreferences(emptyAiPreferences(), true);
const talked = pairState({
  aiSelectionAvailable: true,
  aiPreferences: { me: all, partner: all },
  messages: [chatMessage({ text: 'Хочу в Выборг' })],
});
const sources = collectAiSources(talked);
const aiCards = ['Когда едем?', 'Что возьмём?'].map(
  (prompt, index): AiCard => ({
    id: `ai-${index}`,
    title: 'Дорога',
    prompt,
    kind: 'question',
    direction: 'novelty',
    effort: 1,
    adult: false,
    generic: false,
    createdAt: 1000,
    retired: false,
    sources,
  }),
);
const state = { ...talked, aiCards };
const explanation = { createdAt: 1000, ruleVersion: 3, cards: aiCards.map((card) => ({ ...card, sources })) };
const press = (name: RegExp) => act(async () => fireEvent.press(screen.getByText(name)));

test('an explanation is tried again, and hides its sources the moment the partner withdraws them', async () => {
  jest
    .mocked(cloudCall)
    .mockResolvedValueOnce({ configured: true, explanations: true })
    .mockRejectedValueOnce(new Error('INVALID_REQUEST'))
    .mockResolvedValueOnce(explanation);
  const app = await mountScreen(<AiSelectionEntry />, { state, reducedMotion: true });
  await press(/Создано для вас/);
  await press(/^На что опирается/);
  expect(screen.getByText('Разбор пока недоступен. Попробуй позже.')).toBeOnTheScreen();
  await press(/Попробовать ещё раз/);
  expect(screen.getAllByText(/Хочу в Выборг/)).toHaveLength(2);

  const preferences = { ...all, sources: { ...all.sources, chat: false } };
  app.partner({ type: 'AI_PREFERENCES', person: 'partner', preferences });
  expect(screen.queryByText(/Хочу в Выборг/)).toBeNull();
  expect(screen.getByText(/^Источники этой подборки изменились/)).toBeOnTheScreen();
});

test('a new selection leaves what is unanswered of the one before, and an open card under the hand', async () => {
  jest.mocked(cloudCall).mockResolvedValue({ configured: true });
  const [first, second] = aiCards as [AiCard, AiCard];
  const session = {
    id: 's',
    gameId: first.id,
    title: '',
    createdAt: 1,
    cards: [{ id: first.id, prompt: '?' }],
    index: 0,
    answers: { [first.id]: { me: 'Завтра' } },
  };
  const newer = { ...second, id: 'ai-new', prompt: 'Кто первый?', createdAt: 2000 };
  // The server has given both texts twice.
  const again = [first, second].map((card) => ({ ...card, id: `${card.id}-again`, createdAt: 1500 }));
  const app = await mountScreen(<AiSelectionEntry />, {
    state: { ...state, aiCards: [...aiCards, ...again, newer], scenarioSessions: [session] },
    reducedMotion: true,
  });
  await press(/Создано для вас/);
  expect(screen.getByText('Кто первый?')).toBeOnTheScreen();
  expect(screen.getByText('Что возьмём?')).toBeOnTheScreen();
  expect(screen.queryByText('Когда едем?')).toBeNull();
  await press(/^Что возьмём/);
  expect(screen.getByLabelText('Твой ответ')).toBeOnTheScreen();
  // What it was made of is no longer to be used.
  const preferences = { ...all, sources: { ...all.sources, chat: false } };
  app.partner({ type: 'AI_PREFERENCES', person: 'partner', preferences });
  expect(app.state().aiCards.every(({ retired }) => retired)).toBe(true);
  expect(screen.getByLabelText('Твой ответ')).toBeOnTheScreen();
});

test('the cards stay under the hand while new ones are asked for', async () => {
  let refuse = (_: Error) => {};
  jest
    .mocked(cloudCall)
    .mockResolvedValueOnce({ configured: true })
    .mockReturnValueOnce(
      new Promise((_, reject) => {
        refuse = reject;
      }),
    );
  await mountScreen(<AiSelectionEntry />, { state, reducedMotion: true });
  await press(/Создано для вас/);
  await press(/^Получить новую/);
  expect(screen.getByText('Готовим подборку…')).toBeOnTheScreen();
  expect(screen.getByText('Когда едем?')).toBeOnTheScreen();
  await act(async () => refuse(new Error('AI_DAILY_LIMIT')));
  expect(screen.getByRole('alert')).toHaveTextContent(/^Сегодня вы уже получили/);
});

test('the report numbers a shared source once, outlives an old message, but not a changed one', () => {
  const report = aiExplanationText(state, explanation);
  expect(report.match(/Источники: \[1\]$/gm)).toHaveLength(2);
  expect(report).toMatch(/Источники:\n\[1\] Переписка\n.*Хочу в Выборг$/);
  expect(aiExplanationText({ ...state, messages: [] }, explanation)).toBe(report);
  expect(aiExplanationText({ ...state, messages: [chatMessage({ text: 'Хочу домой' })] }, explanation)).toBe(
    '',
  );
});
