/** Shown before activities in which each partner uses their own phone. */
export const partnerPhoneIntro =
  'Перед началом убедитесь, что партнёр тоже у своего телефона. Каждый участвует со своего устройства.';
