import { awkwardSituations } from './guess/awkward';
import { companySituations } from './guess/company';
import { firstDateSituations } from './guess/firstDate';
import { flirtSituations } from './guess/flirt';
import { freeTimeSituations } from './guess/freeTime';
import { funSituations } from './guess/fun';
import { homeSituations } from './guess/home';
import { hotSituations } from './guess/hot';
import { travelSituations } from './guess/travel';

/**
 * "Кто из нас": one partner says how they would act in a situation, the other guesses. The situations
 * stand in `guess/`, one a line:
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
  'guess-travel': { title: 'Присядем на дорожку', minutes: 10, icon: 'map', situations: travelSituations },
  'guess-home': { title: 'Милый бардак', minutes: 10, icon: 'home', situations: homeSituations },
  'guess-fun': { title: 'Ерунда всякая', minutes: 10, icon: 'smile', situations: funSituations },
  'guess-free-time': { title: 'Свободный вечер', minutes: 10, icon: 'clock', situations: freeTimeSituations },
  'guess-awkward': {
    title: 'Неловкие ситуации',
    minutes: 12,
    icon: 'alert-circle',
    situations: awkwardSituations,
  },
  'guess-first-date': {
    title: 'Первое свидание',
    minutes: 12,
    icon: 'coffee',
    situations: firstDateSituations,
  },
  'guess-company': { title: 'Мы ненадолго', minutes: 10, icon: 'users', situations: companySituations },
  'guess-flirt': { title: 'Строим глазки', minutes: 10, icon: 'heart', situations: flirtSituations },
  'guess-hot': { title: 'Спать ещё рано', minutes: 10, adult: true, icon: 'zap', situations: hotSituations },
};
