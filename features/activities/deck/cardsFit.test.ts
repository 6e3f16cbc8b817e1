/*
 * Measures the real texts of the catalogue, grouped by the kind of card that shows them, against
 * the card of a small window. Each group becomes a list of faces with the words above, below and
 * in the title, and `closeTextMetrics` tells whether such a face overflows. The ids of those that
 * do must come out empty, apart from ids that a group's optional pattern lets scroll.
 */
import {
  catalogueCollections,
  catalogueMaterials,
  guessCollections,
  materialCards,
} from '@/domain/catalogue/liveCatalogue';
import { genderText } from '@/domain/language/wording';
import { activityStackFrame, STACK_FOOTER_HEIGHT, stackCardSize } from '@/ui/activity/cardStack';
import { closeTextMetrics } from '@/ui/activity/cardText';

/** A long name, and long endings. */
const reader = { gender: 'female', partnerGender: 'female', partnerName: 'Александра' };
/**
 * An absent text becomes an empty string, so faces without a body or a line above go through the
 * same call.
 */
const worded = (text = '') => genderText(text.replace(/\{target\}|\{other\}/g, 'Александра'), reader);

type Face = { id: string; title?: string; body?: string; above?: string; footer?: number };

const situations = guessCollections.flatMap((collection) => collection.situations);
/**
 * The third entry matches ids whose text may be longer than the card.
 */
const faces: [kind: string, faces: Face[], scrolling?: RegExp][] = [
  [
    'question or rule',
    catalogueMaterials
      .filter(({ date, format }) => !date && format !== 'scenario')
      .map(({ id, prompt, interaction }) => ({
        id,
        title: prompt,
        body: interaction === 'one-way' ? 'Александра не узнает, что это было задание.' : undefined,
      })),
    /^content-hot-stories-\d\d-scene$/,
  ],
  [
    'step',
    catalogueMaterials
      .filter(({ format }) => format === 'scenario')
      .flatMap((material) => materialCards(material).map(({ id, prompt }) => ({ id, title: prompt }))),
  ],
  [
    'intro',
    catalogueCollections
      .filter(({ id }) => id !== 'tabu')
      .map(({ id, title, description }) => ({ id, title, body: description, footer: STACK_FOOTER_HEIGHT })),
  ],
  [
    'situation',
    situations.map(({ id, prompt }) => ({ id, title: prompt, body: 'Александра, как поступишь ты?' })),
  ],
  [
    'guess',
    situations.map(({ id, prompt }) => ({
      id,
      title: prompt,
      above: 'Александра, твой ход. Угадай, как поступит Александра?',
    })),
  ],
  [
    'line to talk over',
    situations.map(({ id, discussion }) => ({
      id,
      title: discussion,
      body: 'Можете обсудить этот вопрос или перейти к следующей ситуации.',
      above: 'Ответы совпали',
    })),
  ],
];

/** The smallest phone, with and without bars of the system over the window. */
const phones = [
  [0, 0],
  [24, 16],
] as const;

// `test.each` would write out every text for its titles, and never come to an end.
const textsOf = new Map(faces.map(([kind, ...rest]) => [kind, rest]));

test.each([...textsOf.keys()])('every %s fits its card on 360 by 640', (kind) => {
  const [texts = [], scrolling] = textsOf.get(kind) ?? [];
  // A filter that matches nothing would leave no text to be cut, and the test would pass without
  // measuring anything.
  expect(texts.length).toBeGreaterThan(30);
  for (const [top, bottom] of phones) {
    const { width, height } = stackCardSize(360, activityStackFrame(360, 640, top, bottom));
    const cut = texts.filter(
      ({ title, body, above, footer = 0 }) =>
        closeTextMetrics(width, height, worded(title), worded(body), worded(above), footer).overflow,
    );
    // Comparing ids instead of a count makes a failure name the texts that are too long.
    expect(cut.map(({ id }) => id).filter((id) => !scrolling?.test(id))).toEqual([]);
  }
});
