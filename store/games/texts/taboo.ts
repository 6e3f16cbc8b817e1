/**
 * "Табу", the second deck of wish cards. The scenes of its numbered cards are those of the catalogue
 * (`domain/catalogue/texts/tabooScenes.ts`); here stand its jokers, one for a male partner ("M") and one for
 * a female partner ("F"), and its rules.
 */
export const tabooJokers = `
JOKER-M | Сегодня твой мужчина пишет сценарий, а ты в нём главная роль. Он называет место и первую реплику, остальное вы сочиняете на ходу.
JOKER-F | Сегодня твоя женщина пишет сценарий, а ты в нём главная роль. Она называет место и первую реплику, остальное вы сочиняете на ходу.
`;

/** A line a paragraph. Headings and subheadings are known by how they begin, so keep their beginnings. */
export const tabooRules = `
Табу · Часть 2
ПРАВИЛА ИГРЫ
Тяните карты по очереди.
Как получить баллы:
За победу в раунде договоритесь о трёх баллах.
Как использовать баллы:
За 20 баллов можно выбрать любой сценарий из колоды и предложить его партнёру.
`;
