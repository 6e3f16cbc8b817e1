/**
 * "Кто из нас": one situation a line. One partner says how they would act, the other guesses.
 *
 *     id | situation | option | option | … | a line to talk it over
 *
 * "{target}" is the partner who is asked, "{other}" the one who guesses. The beginning of an id chooses
 * how the round is introduced, so ids stay as they are.
 */
export type GuessTexts = {
  title: string;
  minutes: number;
  adult?: boolean;
  icon: string;
  situations: string;
};

export const guessTexts: Record<string, GuessTexts> = {
  'guess-travel': { title: 'В дороге', minutes: 10, icon: 'map', situations: `` },
  'guess-home': { title: 'Дома', minutes: 10, icon: 'home', situations: `` },
  'guess-fun': { title: 'Ерунда всякая', minutes: 10, icon: 'smile', situations: `` },
  'guess-free-time': { title: 'Свободный вечер', minutes: 10, icon: 'clock', situations: `` },
  'guess-awkward': { title: 'Неловкие ситуации', minutes: 12, icon: 'alert-circle', situations: `` },
  'guess-first-date': { title: 'Первое свидание', minutes: 12, icon: 'coffee', situations: `` },
  'guess-company': { title: 'В компании', minutes: 10, icon: 'users', situations: `` },
  'guess-flirt': { title: 'Флирт', minutes: 10, icon: 'heart', situations: `` },
  'guess-hot': { title: 'Погорячее', minutes: 10, adult: true, icon: 'zap', situations: `` },
};
