import type { Wish } from '@/domain/records/wishes';

/** One of Аня's, without a cover. */
export function wish(fields: Partial<Wish> = {}): Wish {
  return {
    id: 'sea',
    title: 'Выходные у моря',
    description: '',
    subtitle: '',
    category: '',
    imageKey: '',
    done: false,
    visibility: 'shared',
    owner: 'me',
    author: 'me',
    sharedOnce: true,
    ...fields,
  };
}
