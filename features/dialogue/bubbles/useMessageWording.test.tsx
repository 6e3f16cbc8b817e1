/*
 * Checks the wording of messages from end to end: real reducers build the states, `showMessages`
 * picks what a reader sees, and the hook words each message and each quote. The first test runs
 * catalogue cards with gendered prompts through every stage for both readers, and expects each to
 * read and find their own form. The second one checks the opposite rule, that typed text survives
 * wherever it is repeated. Both send their states through `passedOn`, so that forwarded copies and
 * replies are covered as well.
 */
import { renderHook } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { type TextGender, TextGenderContext } from '@/cloud/account/useGenderText';
import { catalogueMaterials, materialCards } from '@/domain/catalogue/liveCatalogue';
import type { MaterialCard } from '@/domain/catalogue/types';
import { genderText } from '@/domain/language/wording';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { answer, answeredByBoth, ask, by, plan } from '@/features/dialogue/cards/testing/events';
import { forwardMessage, quoteMessage } from '@/store/dialogue/messageQuotes';
import { messagePreview, messageText } from '@/store/dialogue/messageTexts';
import { chatPins } from '@/store/dialogue/pins';
import { foundBy, showMessages } from '@/store/dialogue/visibleMessages';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { useMessageWording } from './useMessageWording';

const [her, him] = [
  { gender: 'female', name: 'Анна' },
  { gender: 'male', name: 'Борис' },
];
/**
 * The role says whose side the reader is on, while the names and genders come from the two people,
 * so each reader is the other's mirror image.
 */
const reader = (role: Person, { gender, name }: typeof her, partner: typeof her): TextGender => {
  return { role, gender, name, partnerGender: partner.gender, partnerName: partner.name };
};
const readers = { me: reader('me', her, him), partner: reader('partner', him, her) };

/**
 * Renders the hook under the given reader's context and hands out the function it returns. That
 * function is no hook, so the tests may call it in loops.
 */
function wordingFor(value: TextGender) {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <TextGenderContext value={value}>{children}</TextGenderContext>
  );
  return renderHook(useMessageWording, { wrapper }).result.current;
}

const newest = (state: PairState) => state.messages.at(-1) as ChatMessage;

/** "me" forwards the newest message, and then replies to that message and to the forwarded copy. */
function passedOn(state: PairState): PairState {
  // The copy is made from the state that doesn't hold it yet, but the quotes below are taken from
  // `both`, which holds the original and the copy.
  const copy = forwardMessage(state, newest(state), 'me', 'copy', '12:00');
  const both = by(state, 'me', { type: 'MESSAGE', message: copy });
  const replies = [newest(state), copy].map((message, index) =>
    chatMessage({ id: `reply ${index}`, text: 'Вот это да', replyTo: quoteMessage(both, message) }),
  );
  // The replies are added last, so `newest` of the result is a reply and no longer the message
  // that was passed on. Whoever needs the original has to ask the state from before.
  return by(both, 'me', ...replies.map((message) => ({ type: 'MESSAGE', message }) as const));
}

const adults = { me: 'adult', partner: 'adult' } as const;
const pair = pairState({ selfName: her.name, partnerName: him.name, profileAges: adults });

/** The states in which the dialogue can show a card, from the question to the answers. */
function stagesOf(card: MaterialCard): Record<string, PairState> {
  const asked = by(pair, 'me', ask(card));
  // The id of the card serves as the id of its session too, and `answer` is given the same one.
  const place = { id: card.id, cardId: card.id };
  return {
    asked,
    waiting: by(asked, 'me', answer('me', card.id, 'Да')),
    skipped: by(asked, 'partner', { type: 'SCENARIO_SKIP', ...place, person: 'partner' }),
    answered: answeredByBoth(pair, card, 'Да', 'Нет'),
    shared: by(pair, 'me', { type: 'MESSAGE', message: chatMessage({ text: '…', authored: card.prompt }) }),
  };
}

test('whatever comes of a card speaks to her as to her and to him as to him, and is found by what they read', () => {
  // Takes the first card of each material, and only if its prompt reads differently for the two
  // readers. A prompt without gendered words would pass whatever the wording did.
  const marked = catalogueMaterials
    .flatMap((material) => materialCards(material)[0] ?? [])
    .filter(({ prompt }) => genderText(prompt, readers.me) !== genderText(prompt, readers.partner));
  // Guards against an empty pass: if the filter found nothing, the loops below would check nothing
  // and `wrong` would stay empty.
  expect(marked.length).toBeGreaterThan(150);
  const wrong: string[] = [];
  for (const person of ['me', 'partner'] as const) {
    const wordingOf = wordingFor(readers[person]);
    for (const { id, prompt } of marked) {
      const read = genderText(prompt, readers[person]);
      for (const [stage, state] of Object.entries(stagesOf({ id, prompt }))) {
        // The wording function and the state must belong to the same reader, because `messageText`
        // and `foundBy` get only the state.
        const view = { ...passedOn(state), activePerson: person };
        for (const message of showMessages(view, () => true)) {
          const { replyTo } = message;
          // The quote in a reply, or else the quote over the field while one writes a reply to this message.
          const quote = replyTo ?? quoteMessage(view, message);
          const quoted = wordingOf(quote, messagePreview(quote));
          // Once a question has been answered, only the answer is quoted, without the question.
          const isRight = quoted.includes(read) || /^(Да|Нет)$/.test(quoted);
          if (!isRight) wrong.push(`${stage}, a quote of ${quote.id}: ${quoted}`);
          // The replies' own text is a fixed phrase without the prompt, so only their quotes are
          // checked.
          if (replyTo) continue;
          const text = wordingOf(message, messageText(view, message));
          if (!text.includes(read)) wrong.push(`${stage}, ${message.id}: ${text}`);
          if (!foundBy(view, read)(message)) wrong.push(`${stage}, not found: ${read}`);
        }
      }
    }
  }
  // Compares the whole list, so that one run names each failing stage and message and doesn't stop
  // at the first.
  expect(wrong).toEqual([]);
});

test('what people have typed stays as it is, also where the application repeats it', () => {
  // The brackets look like the gender endings in the question below, so this text would tempt a
  // wording that didn't tell typed text from the authors' own.
  const typed = 'Баня (одна)';
  const rink = plan({ title: typed });
  const stages = {
    answered: answeredByBoth(pair, { id: 'rest', prompt: 'Как ты отдохнул(а) бы?' }, typed, typed),
    planned: by(
      pair,
      'partner',
      { type: 'EVENT_SAVE', event: rink },
      { type: 'EVENT_SAVE', event: { ...rink, time: '21:30' } },
    ),
    said: by(pair, 'partner', { type: 'MESSAGE', message: chatMessage({ from: 'partner', text: typed }) }),
  };
  const wordingOf = wordingFor(readers.me);
  for (const stage of Object.values(stages)) {
    // Pins the message of the stage itself, so its id comes from `stage`: in the state after
    // `passedOn` the newest message is a reply.
    const state = by(passedOn(stage), 'me', { type: 'MESSAGE_PIN', id: newest(stage).id, on: true });
    const texts = showMessages(state, () => true).flatMap((message) => {
      const quote = message.replyTo ?? quoteMessage(state, message);
      const quoted = wordingOf(quote, messagePreview(quote));
      return message.replyTo ? quoted : [quoted, wordingOf(message, messageText(state, message))];
    });
    // A pin's text may begin with words of the application, given in `authored`. Cutting off that
    // length leaves the part that has to hold the typed text.
    const pinned = chatPins(state).map(({ text, authored = '' }) => text.slice(authored.length));
    expect([...texts, ...pinned].filter((text) => !text.includes(typed))).toEqual([]);
    // The message and its forwarded copy give a quote and a text each, which makes 4. The two
    // replies give a quote each, and the pin adds 1: 4 + 2 + 1 = 7. The count fails if a message
    // drops out, which the check above wouldn't notice.
    expect(texts.length + pinned.length).toBe(7);
  }
});
