/*
 * Checks for each kind of moment which pictures it shows and who gets a row below them. Both come
 * from the same saved moment, so the table also shows that an answer isn't shown twice.
 */
import { encodeMediaAnswer } from '@/domain/activities/answers';
import type { Memory, MomentSource, SavedMoment } from '@/domain/records/moments';
import { answerRows, storyMedia } from './story';

const photo = encodeMediaAnswer({
  kind: 'photo',
  uri: 'file:///brenta-photos/a.jpg',
  mimeType: 'image/jpeg',
});
const memory: Memory = { id: 'own', title: '', date: '', imageKey: 'city' };
const cover = { imageKey: 'cabin' };

// The last two columns are the expected picture ids and rows. In the photo question, `me` moves to
// the pictures as `s:me`, and only the partner's text keeps a row.
test.each<[string, MomentSource['kind'], Partial<SavedMoment>, Memory[], string[], string[]]>([
  ['a wish without photos', 'wish', { cover }, [], ['s:cover'], ['me', 'partner']],
  ['a wish with a photo', 'wish', { cover }, [memory], ['own'], ['me', 'partner']],
  [
    'a question answered by a photo',
    'question',
    { answers: { me: photo, partner: 'Море' } },
    [memory],
    ['own', 's:me'],
    ['partner'],
  ],
  ['a question that one has answered', 'question', { answers: { me: 'Море' } }, [], [], ['me']],
  ['an own moment', 'own', { paired: false, answers: { partner: 'Море' } }, [], [], ['partner']],
])('%s', (_, kind, fields, media, pictures, rows) => {
  // Paired and unanswered unless `fields`, spread last, says otherwise.
  const saved: SavedMoment = {
    id: 's',
    source: { kind, id: 'x' },
    paired: true,
    answers: {},
    mediaIds: [],
    createdAt: 1,
    isoDate: '2025-03-01',
    owner: 'me',
    ...fields,
  };
  const entries = storyMedia({ id: 's', createdAt: 1, saved, media }, { me: 'Аня', partner: 'Олег' });
  expect(entries.map(({ id }) => id)).toEqual(pictures);
  expect(answerRows(saved)).toEqual(rows);
});
