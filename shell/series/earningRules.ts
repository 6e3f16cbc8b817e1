import {
  RUBY_ANSWERS,
  RUBY_MESSAGE,
  RUBY_MOOD_BASE,
  RUBY_MOOD_BOOST,
  RUBY_REFERRAL,
  RUBY_SESSION,
} from '@/domain/rewards/rubies';

/** How rubies are earned, as the pair reads it. */
export const earningRules: readonly (readonly [label: string, amount: string, description: string])[] = [
  ['Сообщение партнёру', `+${RUBY_MESSAGE}`, 'За первое сообщение каждого из вас за день.'],
  [
    'Выбор настроения',
    `+${RUBY_MOOD_BASE}-${RUBY_MOOD_BOOST}`,
    'По +1 баллу тебе и партнёру, по +2 балла с 4-го дня подряд',
  ],
  ['Вопросы и действия', `+${RUBY_ANSWERS}`, 'За 3 ответа или выполненных действия в день.'],
  ['Свидание', `+${RUBY_SESSION}`, 'Получай баллы каждый день за участие.'],
  ['Практики', `+${RUBY_SESSION}`, 'За прохождение, 1 раз в день.'],
  ['Игры', `+${RUBY_SESSION}`, 'За завершение, 1 раз в день.'],
  [
    'Приглашённая пара',
    `+${RUBY_REFERRAL}`,
    '+300 после подключения пары, ещё +200 за их первое задание вдвоём.',
  ],
];

export const seriesExplanation = [
  'Делитесь настроением, пишите друг другу, отвечайте на вопросы или играйте. Одного действия любого из вас достаточно, чтобы продолжить общую серию. Если пропустить день, она начнётся заново.',
  'Рубины начисляются за действия по правилам ниже. Баланс и серия отражают использование Kerno, а не качество ваших отношений.',
].join('\n\n');
