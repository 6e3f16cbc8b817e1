/*
 * Checks how versions of a dialogue relate to one another: outside `inOneGo` each keeps its own
 * list, and inside it they may share one until `keepSoFar`.
 */
import { inOneGo, keepSoFar } from '@/domain/base/copies';
import type { ChatMessage } from '@/domain/records/dialogue';
import { messageOf, placeOfMessage, withMessage, withMessageAt } from './messages';

const message = (id: string, text = ''): ChatMessage => ({ id, from: 'me', text, time: '12:00' });
const dialogue = (...ids: string[]) => ({ messages: ids.map((id) => message(id)) });
const idsOf = ({ messages }: { messages: ChatMessage[] }) => messages.map(({ id }) => id).join();

// `1-abcde` and `2-abcde` both end in `bcde`, so the quick check of the last four characters can't
// rule the second out, and only comparing whole ids gives -1. This first search also stores the
// ids that `withMessage` has to carry on.
test('messages are found in every version of the dialogue, and only there', () => {
  const first = dialogue('a', '1-abcde');
  expect(placeOfMessage(first, '2-abcde')).toBe(-1);
  const [one, other] = [withMessage(first, message('b')), withMessage(first, message('c'))];
  const both = withMessageAt(withMessage(other, message('b')), 0, message('a', 'Да'));
  expect([first, one, other, both].map((each) => placeOfMessage(each, 'b'))).toEqual([-1, 2, -1, 3]);
  expect([messageOf(first, 'a')?.text, messageOf(both, 'a')?.text]).toEqual(['', 'Да']);
});

// `c` goes into the very list of `one`. After `keepSoFar`, putting `d` in place of `a` makes a new
// list, so `two` still reads `a,b,c`.
test('in one go only the beginning stays as it was, and what is asked to', () => {
  const begun = dialogue('a');
  inOneGo(() => {
    const one = withMessage(begun, message('b'));
    const two = withMessage(one, message('c'));
    expect(two.messages).toBe(one.messages);
    keepSoFar();
    expect(idsOf(withMessageAt(two, 0, message('d')))).toBe('d,b,c');
    expect(idsOf(two)).toBe('a,b,c');
  });
  expect(idsOf(begun)).toBe('a');
});
