/** Suggestions that show in the empty text field. */
export const chatInputHints = [
  'Напиши, как ты…',
  'Спроси, как прошёл день…',
  'Скажи, чего хочется…',
  'Предложи что-нибудь на вечер…',
  'Есть за что сказать спасибо?',
  'Можно начать с флирта…',
  'Что давно хочется сказать?',
] as const;

/** Whether a hint suits a day on which one of the partners is in a low mood. */
export const isGentleHint = (hint: string): boolean => hint !== 'Можно начать с флирта…';

/** Chooses another hint than the `previous` one, out of those that fit into the field. */
export function nextChatInputHint(
  previous = '',
  random: number = Math.random(),
  fits: (hint: string) => boolean = () => true,
): string {
  const others = chatInputHints.filter((hint) => hint !== previous && fits(hint));
  const share = Math.min(0.999999, Math.max(0, random));
  return others[Math.floor(share * others.length)] ?? chatInputHints[0];
}
