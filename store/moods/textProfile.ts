import type { SelectionProfile } from '@/domain/catalogue/types';
import { presenceProfile, profile, restProfile } from './fixedProfiles';

/**
 * What wishes, list items, plans and memories ask of the pair, guessed from the stems of their words. The
 * first rule that fits decides. Null: nothing to propose for an evening, such as an errand.
 */
const rules: readonly [
  stems: RegExp,
  profile: SelectionProfile | null | ((text: string) => SelectionProfile),
][] = [
  [
    /^(?:купить|заказать|забрать|забронировать|выбрать жильё|обсудить даты|собрать вещи|убрать|помыть|постирать|оплатить|сдать|починить)/i,
    null,
  ],
  [/(?:найти|подобрать|выбрать).{0,99}(?:место для|жиль|отел|ресторан)|^(?:обсудить|запланировать)/i, null],
  [
    /секс|эроти|интим|бдсм|порно|стриптиз|вибратор/i,
    profile(2, ['home', 'preparation', 'sexual'], ['fantasies', 'touch']),
  ],
  [
    /мастер.?класс|керамик|гончар|слепить|скалолаз|поход|путешеств|поездк|прыжок|велопробег|ремонт/i,
    profile(3, ['adventure', 'preparation'], ['novelty']),
  ],
  [/массаж/i, profile(1, ['gentle', 'home'], ['massage', 'touch', 'rest'])],
  [/поцелу/i, profile(1, ['gentle', 'home'], ['kisses', 'touch'])],
  [/объят|обним|обнять/i, profile(1, ['gentle', 'home'], ['hugs', 'touch', 'presence'])],
  [/выслуш|послушать.{0,99}меня|без советов/i, profile(1, ['gentle', 'home'], ['listening'])],
  [/т[её]плые слова|комплимент|послание/i, profile(1, ['gentle', 'home'], ['words'])],
  [/полежать|отдохнуть|диван/i, profile(1, ['gentle', 'home'], ['rest', 'presence'])],
  [/комеди|подурач|смешн|юмор/i, profile(1, ['adventure', 'home'], ['humor', 'distraction'])],
  [/кино|фильм|посмотреть|посмотрим|сериал|книг|читать/i, restProfile],
  [
    /ужин|завтрак|десерт|чай|какао|столик.{0,99}пол/i,
    (text) => ({
      ...profile(1, ['gentle', 'adventure', 'preparation'], ['presence', 'novelty']),
      home: /дома|на полу|домаш|чай|какао/i.test(text),
    }),
  ],
  [
    /прогул|парк|кафе|пикник|город|выставк|музей|концерт|танц|йог/i,
    (text) => ({
      ...profile(2, ['adventure'], ['outdoors', 'novelty', 'distraction']),
      preparation: /билет|купить|забронировать/i.test(text),
    }),
  ],
  [/поговор|послушать|музык|вспомнить/i, presenceProfile],
];

export function textProfile(text: string): SelectionProfile | null {
  const words = text.trim();
  const found = rules.find(([stems]) => stems.test(words))?.[1] ?? null;
  return typeof found === 'function' ? found(words) : found;
}
