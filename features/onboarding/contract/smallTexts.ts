/** Single lines of the first pages and of the notices, kept together so that they are easy to reword. */

/** Stands after the question «Как тебя называет твой партнёр?». */
export const partnerNamePromise = 'Это останется между вами.';

/** Stands in the empty address field. */
export const exampleAddress = 'sonya@example.com';

/** Stands after a sentence about notifications, which «их» refers to. */
export const developmentClientNotice = 'Клиент для разработки Expo Go их не получает.';
