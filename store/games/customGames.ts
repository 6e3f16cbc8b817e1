import { isPerson, isText, listOf, oneOf } from '@/domain/base/shapes';
import type { CustomGame } from '@/domain/records/games';
import { restoreRecords, soundFields } from '@/store/restoreRecords';

export function restoreCustomGames(stored: unknown): CustomGame[] {
  return restoreRecords(stored, restoreCustomGame);
}

/** Reads a stored game that the pair wrote itself. Nothing if it has no id, no title or no questions. */
export function restoreCustomGame(value: unknown): CustomGame | undefined {
  const { id, title, questions, ...more } = soundFields<CustomGame>(value, {
    id: isText,
    title: isText,
    description: isText,
    author: isText,
    owner: isPerson,
    kind: oneOf('questions', 'choices', 'person', 'challenges'),
    catalogKind: oneOf('question', 'scenario'),
    questions: listOf(isText),
    tier: oneOf('classic', 'spicy', 'extreme'),
    questionCategory: isText,
  });
  if (!id || title === undefined || !questions) return undefined;
  return { author: '', ...more, id, title, questions };
}
