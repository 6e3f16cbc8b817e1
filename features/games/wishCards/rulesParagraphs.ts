export type RulesParagraph = { text: string; level: 'heading' | 'subheading' | 'body' };

const HEADING = /^(Искушение|Табу|Dark|ПРАВИЛА ИГРЫ|[123]\.\s*[А-ЯЁ]{3})/;
const SUBHEADING = /^(Часть [12]|Как получить баллы:|Как использовать баллы:)/;
/** The paragraph about buying wishes. That is possible only with «Табу», so «Искушение» (`part` 1) leaves it out. */
const PURCHASE = /^3\.\s*На покупку желаний/;

const WAGER =
  'Можно сыграть на желание для проигравшего. В конце сравните игровой счёт: при ничьей никто не выполняет желание.';

/**
 * Splits the rules of a game into paragraphs. Each game stores the rules with which it began. In an old game they may
 * begin with the deck's former name, which is replaced here.
 */
export function rulesParagraphs(rules: string, part: 1 | 2): RulesParagraph[] {
  const lines = rules
    .replace(/^dark.*/i, part === 1 ? 'Искушение' : 'Табу')
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line && !(part === 1 && PURCHASE.test(line)));
  return [...lines, WAGER].map((line) => ({
    text: line === 'ПРАВИЛА ИГРЫ' ? 'Правила игры' : line,
    level: HEADING.test(line) ? 'heading' : SUBHEADING.test(line) ? 'subheading' : 'body',
  }));
}
