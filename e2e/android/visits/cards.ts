/*
 * Holds the stories that open a card and answer it, one for each format. `cards` opens catalogue
 * material by a tap on a notification, while `steps` has Борис start a scenario whose session Анна
 * then joins. Both share the small `Answer` functions, which only operate the controls. The
 * wrapper around them opens the card, checks its prompt and waits for the text that follows an
 * answer.
 */
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { CardAnswerFormat, MaterialCard, MaterialFormat } from '@/domain/catalogue/types';
import type { Phone } from '@/e2e/android/phone';
import type { Story } from '@/e2e/android/walk';

type Answer = (phone: Phone) => Promise<void>;

/**
 * What shows once an answer is sent. Files can't be uploaded in these tests, so with a photo or a voice it stays at
 * «Сохраняем ответ…».
 */
const waits = /^(Ждём ответ партнёра|Сохраняем ответ…)/;

/**
 * The default label suits ordinary cards. The ideas card passes «Твои идеи» instead.
 */
const inWords =
  (field = 'Твой ответ'): Answer =>
  async (phone) => {
    await phone.write(field, 'Чай с мятой');
    await phone.press('Отправить ответ');
  };

const byPhoto: Answer = async (phone) => {
  await phone.press('Галерея', 'Отправить фото');
};

const byVoice: Answer = async (phone) => {
  const finger = await phone.touch('Записать голос');
  // The finger stays down until the clock shows something other than whole minutes: `0:00` doesn't
  // match, `0:01` does. So the recording has some length before `lift`.
  await phone.reads(/\d:(?!00)\d\d/);
  finger.lift();
  await phone.press('Отправить голос');
};

const card =
  (id: string, answer: Answer): Story =>
  async (phone) => {
    phone.tapNotice({ gameId: id });
    // The prompt is looked for with en dashes in place of em dashes. An id that the catalogue
    // doesn't know is itself used as the text, so the failing step names it.
    await phone.reads(catalogueMaterial(id)?.prompt.replaceAll('—', '–') ?? id);
    await answer(phone);
    // «Бонус за сегодня!» comes after the third answer of a day.
    await phone.reads(/^(Открыть диалог|Готово|Бонус за сегодня!)$/);
  };

export const cards: Record<MaterialFormat | 'drawing' | 'date', Story> = {
  text: card('content-daily-mood-01', inWords()),
  choice: card('content-collection-11-01', (phone) => phone.tap('radio', 'Верни лопату')),
  person: card('content-collection-34-13', (phone) => phone.press('Борис')),
  photo: card('content-daily-mood-24', byPhoto),
  voice: card('content-check-in-day-09', byVoice),
  drawing: card('actions-20261205-check-in-day-03', async (phone) => {
    await phone.press('Начать рисовать');
    await phone.drawDot();
    await phone.press('Отправить рисунок');
  }),
  async scenario(phone) {
    phone.tapNotice({ gameId: 'actions-20261205-collection-11-01' });
    await phone.press('Начать', 'Сделано');
    await phone.reads(waits);
  },
  async date(phone) {
    phone.tapNotice({ gameId: 'activity-21-5' });
    await phone.press('Открыть', 'Хочу это свидание');
    await phone.finds('button', { name: 'Открыть в диалоге' });
  },
};

/** Борис begins a scenario with these cards, and Анна answers. */
const scenario =
  (id: string, cards: MaterialCard[], answer: Story): Story =>
  async (phone, backEnd) => {
    const gameId = 'activity-21-5';
    // `id` also goes into the notification as `scenarioSessionId`, and that is how the tap finds
    // this session. The two have to stay equal.
    const session = { id, gameId, title: 'Вечер', cards, index: 0, answers: {}, createdAt: Date.now() };
    await backEnd.partnerSends({ type: 'SCENARIO_START', session: { ...session, organizer: 'partner' } });
    phone.tapNotice({ gameId, scenarioSessionId: id });
    await phone.reads(prompt);
    await answer(phone, backEnd);
    await phone.reads(waits);
  };

const prompt = 'Что скажешь?';
const asking = (format: CardAnswerFormat): MaterialCard => ({ id: format, prompt, answerFormat: format });
/**
 * Makes a scenario of a single card. `fields` is spread last, so it can add to the card, as
 * `options` does for `person`.
 */
const step = (format: CardAnswerFormat, answer: Answer, fields?: Partial<MaterialCard>) =>
  scenario(format, [{ ...asking(format), ...fields }], answer);

export const steps: Record<CardAnswerFormat, Story> = {
  action: step('action', (phone) => phone.press('Сделано')),
  photo: step('photo', byPhoto),
  voice: step('voice', byVoice),
  'photo-or-voice': step('photo-or-voice', byPhoto),
  person: step('person', (phone) => phone.press('Борис'), { options: ['me', 'partner'] }),
  ideas: step('ideas', inWords('Твои идеи')),
  'idea-reactions': scenario(
    'reactions',
    [asking('ideas'), { ...asking('idea-reactions'), ideaSourceId: 'ideas' }],
    async (phone, { partnerSends }) => {
      // `id` repeats the session's id and `cardId` the first card's, which is its format. His
      // answer goes out before hers, so both have answered by the time «Дальше» is pressed to
      // reach the reactions.
      const his = { id: 'reactions', cardId: 'ideas', answer: 'Чай с мятой' };
      await partnerSends({ type: 'SCENARIO_ANSWER', person: 'partner', ...his });
      await inWords('Твои идеи')(phone);
      await phone.press('Дальше');
      await phone.tap('radio', 'Обсудим');
    },
  ),
};
