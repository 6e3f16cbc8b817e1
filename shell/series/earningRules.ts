import {
  RUBY_ANSWERS,
  RUBY_MESSAGE,
  RUBY_MOOD_BASE,
  RUBY_MOOD_BOOST,
  RUBY_SESSION,
} from '@/domain/rewards/rubies';

/** How rubies are earned, as `PointsSheet` shows it to the pair. */
export const earningRules: readonly (readonly [label: string, amount: string, description: string])[] = [
  ['Сообщение партнёру', `+${RUBY_MESSAGE}`, 'За первое сообщение каждого из вас за день.'],
  [
    'Выбор настроения',
    `+${RUBY_MOOD_BASE}-${RUBY_MOOD_BOOST}`,
    'По +1 баллу тебе и партнёру, по +2 балла с 4-го дня подряд',
  ],
  ['Вопросы и действия', `+${RUBY_ANSWERS}`, 'Когда кто-то из вас ответит на 3 карточки, 1 раз в день.'],
  ['Игры', `+${RUBY_SESSION}`, 'За завершение, 1 раз в день.'],
];

/** Shown in place of the rules until the person has a partner here, since only then they begin to earn rubies. */
export const beforeRubies = 'Рубины появятся, когда вас здесь станет двое. Позови своего человека.';

export const seriesExplanation = [
  'Делитесь настроением, пишите друг другу, отвечайте на вопросы или играйте. Одного действия любого из вас достаточно, чтобы продолжить общую серию. Если пропустить день, она начнётся заново.',
  'Рубины начисляются за действия по правилам ниже. Баланс и серия отражают использование Kerno, а не качество ваших отношений.',
].join('\n\n');
