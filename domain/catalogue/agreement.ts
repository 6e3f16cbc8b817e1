/** What both answer when they agree. Answers are stored word for word, so this one stays. */
export const confirmedAnswer = 'Подтверждаю';

export const agreementOptions = [confirmedAnswer, 'Нужно обсудить ещё'];
