/** The titles of the guided practices, by topic: `pair` for both partners together, `solo` for one person alone. */
export const practiceTitles = {
  quarrel: { pair: 'Помириться без победителя', solo: 'Успокоиться после ссоры' },
  distance: { pair: 'Сесть поближе, когда отдалились', solo: 'Соскучиться и сказать об этом' },
  unheard: { pair: 'Договорить и дослушать', solo: 'Когда говоришь, а тебя не слышат' },
  hurt: { pair: 'Достать занозу вдвоём', solo: 'Разобраться, что так задело' },
  trust: { pair: 'Поверить ещё раз', solo: 'Когда верить пока трудно' },
  load: { pair: 'Поделить то, что тащит кто-то один', solo: 'Выдохнуть, когда всего слишком' },
  intimacy: { pair: 'Поговорить о том, что в темноте', solo: 'Услышать, чего хочется тебе' },
} as const;
