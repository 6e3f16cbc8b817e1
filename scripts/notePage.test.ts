/*
 * Compares the note page that the application holds with a fresh build.
 */
import { NOTE_EDITOR_SOURCE } from '@/features/space/notes/surface/nativeEditorHTML';
import { buildNotePage } from './notePage';

test('the text of the note page is made of its modules as they are now (else: npm run note-page)', () => {
  // Comparing outside `expect` keeps two long texts out of a failure's message.
  expect(NOTE_EDITOR_SOURCE === buildNotePage()).toBe(true);
});
