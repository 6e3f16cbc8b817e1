import { agreementOptions } from './agreement';
import type { CardAnswerFormat, CatalogueMaterial, MaterialFormat } from './types';

/**
 * How the texts of a collection are written: one activity a line, so that a writer can edit them.
 *
 *     id kind +flags | prompt | option or suggestion | …
 *
 * `kind` is "text", "choice", "person", "photo" or "voice"; a ">" behind it means that one partner
 * answers and the other gets the answer as an ordinary message. The kinds "action", "role", "story"
 * and "rule" stand for small sets of steps, expanded below. A "choice" names its options after the
 * prompt; after any other prompt the columns are suggested answers. `+daily-from=2027-03-01` keeps an activity from
 * being the task of an earlier day. `+away` marks one for which phones are put away.
 */
export type CollectionTexts = { description: string; entries: string };

/**
 * What the steps say in all role plays, in all stories and in all rules. The steps with `roleCharacter` and
 * `storyScene` begin with the activity's own text.
 */
export type StepTexts = {
  roleCharacter: string;
  roleOpening: string;
  rolePlay: string;
  storyPrepare: string;
  storyAgreement: string;
  storyScene: string;
  storyAfter: string;
  ruleAgreement: string;
};

const flagFields = {
  '+caption': { photoCaption: true },
  '+text': { textAlternative: true },
  '+drawing': { drawing: true },
  '+wish': { saveAnswerAsWish: true },
  '+male': { respondentGender: 'male' },
  '+away': { selectionProfile: { energy: 2 } },
} as const satisfies Record<string, Partial<CatalogueMaterial>>;

const formats: readonly string[] = ['text', 'choice', 'person', 'photo', 'voice'] satisfies MaterialFormat[];

/** The lines of a block of texts, each cut at its bars. Blank lines only separate. */
export function readLines(block: string): string[][] {
  return block
    .split('\n')
    .filter((line) => line.trim())
    .map((line) => line.split('|').map((cell) => cell.trim()));
}

function step(id: string, prompt: string, adult: boolean): CatalogueMaterial {
  return { id, prompt, format: 'text', adult, cards: [{ id, prompt }] };
}

function confirmStep(id: string, prompt: string, adult: boolean): CatalogueMaterial {
  return {
    id,
    prompt,
    format: 'choice',
    adult,
    options: agreementOptions,
    cards: [{ id, prompt, options: agreementOptions }],
  };
}

function actionStep(id: string, prompt: string, adult: boolean, actionLabel: string): CatalogueMaterial {
  const answerFormat: CardAnswerFormat = 'action';
  return {
    id,
    prompt,
    format: 'text',
    adult,
    interaction: 'one-way',
    cards: [{ id, prompt, answerFormat, actionLabel }],
  };
}

export function readMaterials(entries: string, adult: boolean, steps: StepTexts): CatalogueMaterial[] {
  return readLines(entries).flatMap(([head = '', prompt = '', ...columns]): CatalogueMaterial[] => {
    const [id = '', kind = '', ...flags] = head.split(/\s+/);
    switch (kind) {
      case 'action':
        return [
          {
            id,
            title: prompt,
            prompt,
            format: 'scenario',
            adult,
            minutes: 5,
            cards: [{ id: `${id}-step`, prompt, answerFormat: 'action' }],
          },
        ];
      case 'role':
        return [
          step(`${id}-character`, `${prompt} ${steps.roleCharacter}`, adult),
          step(`${id}-opening`, steps.roleOpening, adult),
          actionStep(`${id}-play`, steps.rolePlay, adult, 'Сцена завершена'),
        ];
      case 'story':
        return [
          step(`${id}-prepare`, steps.storyPrepare, adult),
          confirmStep(`${id}-agreement`, steps.storyAgreement, adult),
          actionStep(`${id}-scene`, `${prompt} ${steps.storyScene}`, adult, 'Игра завершена'),
          step(`${id}-after`, steps.storyAfter, adult),
        ];
      case 'rule':
        return [
          step(`${id}-proposal`, prompt, adult),
          confirmStep(`${id}-agreement`, steps.ruleAgreement, adult),
        ];
    }
    const format = kind.replace('>', '');
    if (!formats.includes(format)) throw new Error(`${id}: "${kind}" is no kind of activity`);
    const material: CatalogueMaterial = { id, prompt, format: format as MaterialFormat, adult };
    if (kind.endsWith('>')) material.interaction = 'one-way';
    if (columns.length) material[format === 'choice' ? 'options' : 'answerSuggestions'] = columns;
    for (const flag of flags) {
      const [name, day] = flag.split('=');
      if (name === '+daily-from' && day) {
        material.dailyFrom = day;
        continue;
      }
      if (!Object.hasOwn(flagFields, flag)) throw new Error(`${id}: "${flag}" is no flag`);
      Object.assign(material, flagFields[flag as keyof typeof flagFields]);
    }
    return [material];
  });
}
