/** What both answer when they agree. Stored answers are compared with this text, so it must not change. */
export const confirmedAnswer = 'Подтверждаю';

export const agreementOptions = [confirmedAnswer, 'Нужно обсудить ещё'];
