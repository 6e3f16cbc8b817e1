/** Said before whatever the two play each on their own phone. */
export const partnerPhoneIntro =
  'Перед началом убедитесь, что партнёр тоже у своего телефона. Каждый участвует со своего устройства.';
