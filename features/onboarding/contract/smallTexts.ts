/** Single lines of the first pages and of the notices, kept together so that they are easy to reword. */

/** Stands after the question «Как тебя называет твой партнёр?». */
export const partnerNamePromise = 'Это останется между вами.';

/** Stands in the empty address field. */
export const exampleAddress = 'sonya@example.com';

/** Says that Expo Go, a client for development, gets no push messages. */
export const developmentClientNotice = 'Клиент для разработки Expo Go их не получает.';
