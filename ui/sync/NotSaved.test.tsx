/*
 * Puts a single refused action in the outbox and checks whether the text appears beside a given
 * record. What decides is whether the action owns that record, not whether it merely mentions it.
 */
import { render, screen } from '@testing-library/react-native';
import { createWatchedState } from '@/domain/base/watchedState';
import type { StoreAction } from '@/store/actions';
import { emptyState } from '@/store/emptyState';
import { chatMessage } from '@/store/testing/pairState';
import { NotSaved } from './NotSaved';
import { type Sync, SyncContext } from './syncContext';

const sharing = chatMessage({ id: 'card', sharedNote: { sourceId: 'n', title: 'Список', nodes: [] } });
const photo = { id: 'p', uri: 'file:///sea.jpg', mimeType: 'image/jpeg' };

// The third value is both part of the test's name and the expected result. The same `sharing`
// message is used twice: it speaks for `message:card` but not for `note:n`, because a refused card
// leaves the note itself saved.
test.each<[string, string, boolean, StoreAction]>([
  ['a note that was refused itself', 'note:n', true, { type: 'NOTE_DELETE', id: 'n' }],
  ['a note of which only the card was refused', 'note:n', false, { type: 'MESSAGE', message: sharing }],
  ['the card', 'message:card', true, { type: 'MESSAGE', message: sharing }],
  [
    'a wish of which only a moment was refused',
    'wish:w',
    false,
    { type: 'MOMENT_SAVE', source: { kind: 'wish', id: 'w' }, photos: [photo] },
  ],
  ['a photo among others', 'message:p', true, { type: 'MOMENTS_CAPTURE', person: 'me', photos: [photo] }],
])('%s (%s) counts as not saved: %s', (_, record, isToldThere, action) => {
  const sync = createWatchedState<Sync>({
    confirmedState: emptyState,
    items: [{ id: '1', action, error: 'PAIR_FULL' }],
    status: { phase: 'blocked', pending: 1 },
    retry: async () => {},
  });
  render(
    <SyncContext value={sync}>
      <NotSaved records={[record]} />
    </SyncContext>,
  );
  // Only the beginning is matched, since the reason for the refusal follows it in the same text.
  expect(screen.queryByText(/^Не сохранено/) !== null).toBe(isToldThere);
});
