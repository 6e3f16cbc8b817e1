/** By category, the colours that the cards of a stack take in turn. */
export const ACTIVITY_CARD_PALETTES = {
  attention: ['#AD8394', '#B99AA9', '#B9AECF', '#C8B7C7'],
  flirting: ['#763247', '#873E54', '#693044', '#7D3D53'],
  hot: ['#432630', '#572B3A', '#6B3040', '#763247'],
  fun: ['#8A5147', '#875046', '#844E4D', '#865047'],
  discover: ['#58456C', '#4F496C', '#363F62', '#474C6B'],
  rules: ['#285351', '#315B5B', '#3D5A61', '#35505B'],
  dates: ['#C7A8B0', '#D5C4C0', '#D7C9B9', '#E9DBC8'],
  scenarios: ['#432630', '#543040', '#58405A', '#634052'],
} as const;

type PaletteKey = keyof typeof ACTIVITY_CARD_PALETTES;

const keysByLabel = new Map<string, PaletteKey>([
  ['Каждый день', 'attention'],
  ['На каждый день', 'attention'],
  ['Шаг к близости', 'attention'],
  ['Будь со мной', 'attention'],
  ['Флиртуем', 'flirting'],
  ['Горячее 18+', 'hot'],
  ['18+', 'hot'],
  ['Дурачимся', 'fun'],
  ['Узнать лучше', 'discover'],
  ['Наши правила', 'rules'],
  ['Свидание', 'dates'],
  ['Свидания', 'dates'],
  ['Сценарий', 'scenarios'],
  ['Сценарии', 'scenarios'],
]);

function paletteKey(category: string): PaletteKey {
  if (Object.hasOwn(ACTIVITY_CARD_PALETTES, category)) return category as PaletteKey;
  return keysByLabel.get(category) ?? 'attention';
}

/** The colour of the card at this place of a stack. The category is a key or the label that people read. */
export function activityCardColor(index: number, category = 'attention'): string {
  const palette = ACTIVITY_CARD_PALETTES[paletteKey(category)];
  return palette.at(index % palette.length) ?? palette[0];
}

export { activityCardColor as stackColor };

export type CardInk = { light: boolean; ink: string; muted: string; edge: string };

/** How bright a colour given as `#RRGGBB` looks, from 0 to 1. */
export function luminance(colour: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((start) => {
    const channel = Number.parseInt(colour.slice(start, start + 2), 16) / 255;
    return channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** The colours in which text is readable on a card of this colour. */
export function activityCardInk(colour: string): CardInk {
  const light = luminance(colour) > 0.27;
  const ink = light ? '#30202B' : '#F3E2D5';
  return { light, ink, muted: ink, edge: light ? '#FFF3EA66' : '#F0C7D43D' };
}

const newWordings = new Map([
  ['Узнать лучше', 'Узнать друг друга лучше'],
  ['Каждый день', 'Шаг к близости'],
  ['На каждый день', 'Шаг к близости'],
]);

/** The name of a category or collection as a card shows it. Old names get their new wording. */
export function stackCategoryLabel(label: string): string {
  const name = label.replace(/ ?·? ?18\+/g, '').trim();
  const suffix = label.includes('18+') ? ' · 18+' : '';
  return (newWordings.get(name) ?? name) + suffix;
}
