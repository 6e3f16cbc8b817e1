/** Single lines of the first pages and of the notices, kept together so that they are easy to reword. */

/** Follows the question how the partner calls you. */
export const partnerNamePromise = 'Это останется между вами.';

/** Stands in the empty address field. */
export const exampleAddress = 'sonya@example.com';

/** Why a development client gets no messages. */
export const developmentClientNotice = 'Клиент для разработки Expo Go их не получает.';
