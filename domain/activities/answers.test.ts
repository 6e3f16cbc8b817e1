import type { MaterialCard } from '@/domain/catalogue/types';
import {
  answerLabel,
  encodeMediaAnswer,
  type MediaAnswer,
  mediaAnswer,
  scenarioAgreement,
  snapshotCard,
  validActivityAnswer,
} from './answers';

const card = (fields: Partial<MaterialCard> = {}): MaterialCard => ({ id: 'c', prompt: 'Что?', ...fields });
const photo: MediaAnswer = { kind: 'photo', uri: 'brenta-file:1', mimeType: 'image/jpeg' };
const voice: MediaAnswer = { kind: 'voice', uri: 'file:///v.m4a', mimeType: 'audio/mp4', seconds: 3 };
const [photoText, voiceText] = [photo, voice].map(encodeMediaAnswer) as [string, string];

describe('validActivityAnswer', () => {
  const captioned = encodeMediaAnswer({ ...photo, caption: 'Кот' });
  const blankCaption = encodeMediaAnswer({ ...photo, caption: ' ' });

  test.each<[string, Partial<MaterialCard>, string[], string[]]>([
    ['any text', {}, ['Да', 'а'.repeat(3000)], [' ', 'а'.repeat(3001), photoText]],
    ['an action', { answerFormat: 'action' }, ['Сделано'], ['сделано', 'Да']],
    ['ideas', { answerFormat: 'ideas' }, ['Каток\nКино'], ['а\nб\nв\nг']],
    ['an option', { options: ['Да', 'Нет'] }, ['Нет'], ['нет', 'Может быть']],
    ['no option at all', { options: [] }, [], ['Да']],
    ['a photo', { answerFormat: 'photo' }, [photoText, captioned], ['Да', voiceText, 'activity-media:{}']],
    ['either medium', { answerFormat: 'photo-or-voice' }, [photoText, voiceText], ['Да']],
    ['a photo or nothing', { answerFormat: 'photo', optionalMedia: true }, ['Без фото', photoText], ['Да']],
    [
      'a recording or words',
      { answerFormat: 'voice', textAlternative: true },
      ['Да', voiceText],
      [photoText],
    ],
    [
      'a photo with a caption',
      { answerFormat: 'photo', photoCaption: true },
      [captioned],
      [photoText, blankCaption],
    ],
    ['reactions without a session', { answerFormat: 'idea-reactions' }, [], ['activity-reactions:[]']],
  ])('%s', (_name, fields, accepted, refused) => {
    expect(accepted.filter((answer) => !validActivityAnswer(card(fields), answer))).toEqual([]);
    expect(refused.filter((answer) => validActivityAnswer(card(fields), answer))).toEqual([]);
  });
});

test('mediaAnswer reads photos and recordings that the application keeps, and nothing else', () => {
  expect(mediaAnswer(voiceText)).toEqual(voice);
  const broken: object[] = [
    { ...photo, uri: 'https://example.com/cat.jpg' },
    { ...photo, mimeType: 'audio/mp4' },
    { ...photo, kind: 'video' },
    { ...photo, caption: 'а'.repeat(1001) },
    { ...voice, caption: 'Кот' },
  ];
  for (const value of [undefined, 'Кот', 'activity-media:{', 'activity-media:null']) {
    expect(mediaAnswer(value)).toBeUndefined();
  }
  for (const value of broken) expect(mediaAnswer(encodeMediaAnswer(value as MediaAnswer))).toBeUndefined();
});

test('answerLabel shows what people understand', () => {
  const names = { selfName: ' Аня', partnerName: ' ' };
  const person = card({ answerFormat: 'person' });
  const named = card({ answerFormat: 'person', personLabels: { me: 'Ася', partner: '' } });
  expect([
    answerLabel(card({ answerFormat: 'action', actionLabel: 'Сцена завершена' }), 'Сделано'),
    answerLabel(person, 'me'),
    answerLabel(person, 'me', names),
    answerLabel(named, 'me', names),
    answerLabel(named, 'partner', names),
    answerLabel(card(), photoText),
    answerLabel(card(), voiceText),
    answerLabel(card({ answerFormat: 'idea-reactions' }), 'что-то'),
    answerLabel(card(), 'me'),
    answerLabel(card(), undefined),
  ]).toEqual([
    'Сцена завершена',
    'Я',
    ' Аня',
    'Ася',
    'Партнёр',
    'Фотоответ',
    'Голосовой ответ',
    'Реакции на идеи',
    'me',
    undefined,
  ]);
});

test('a session keeps a copy of the card with the names of the day', () => {
  const names = { selfName: 'Аня', partnerName: 'Олег' };
  const authored = card({ options: [], answerSuggestions: ['Да'], agreement: true, drawing: false });
  const copy = snapshotCard({ ...authored, note: 'draft' } as MaterialCard, names);
  expect(copy).toEqual({ id: 'c', prompt: 'Что?', options: [], answerSuggestions: ['Да'], agreement: true });
  expect(copy.answerSuggestions).not.toBe(authored.answerSuggestions);
  expect(snapshotCard(card({ answerFormat: 'person', options: ['x'] }), names)).toEqual({
    id: 'c',
    prompt: 'Что?',
    answerFormat: 'person',
    options: ['me', 'partner'],
    personLabels: { me: 'Аня', partner: 'Олег' },
  });
});

test('an agreement needs a wording and the word of both', () => {
  const session = {
    cards: [card(), card({ id: 'last', agreement: true })],
    agreementProposal: { text: 'Моем посуду сразу', revision: 1, by: 'me' as const },
    answers: { last: { me: 'Подтверждаю', partner: 'Подтверждаю' } },
  };
  expect(scenarioAgreement(session)).toBe(true);
  expect(scenarioAgreement({ ...session, agreementProposal: undefined })).toBe(false);
  expect(scenarioAgreement({ ...session, cards: [card()] })).toBe(false);
  expect(
    scenarioAgreement({
      ...session,
      answers: { last: { me: 'Подтверждаю', partner: 'Нужно обсудить ещё' } },
    }),
  ).toBe(false);
});
