/** What the empty field suggests. */
export const chatInputHints = [
  'Напиши, как ты…',
  'Спроси, как прошёл день…',
  'Скажи, чего хочется…',
  'Предложи что-нибудь на вечер…',
  'Есть за что сказать спасибо?',
  'Можно начать с флирта…',
  'Что давно хочется сказать?',
] as const;

/** Whether a hint is in place while one of the two is low. */
export const isGentleHint = (hint: string): boolean => hint !== 'Можно начать с флирта…';

/** Never the same one twice in a row, and none that would be cut. */
export function nextChatInputHint(
  previous = '',
  random: number = Math.random(),
  fits: (hint: string) => boolean = () => true,
): string {
  const others = chatInputHints.filter((hint) => hint !== previous && fits(hint));
  const share = Math.min(0.999999, Math.max(0, random));
  return others[Math.floor(share * others.length)] ?? chatInputHints[0];
}
