import { serverNow } from '@/domain/base/clocks';
import { hashUnits } from '@/domain/base/hash';
import { authoredCatalogue } from '@/domain/catalogue/data';
import {
  catalogueCollection,
  catalogueMaterials,
  materialSelectionProfile,
} from '@/domain/catalogue/liveCatalogue';
import type {
  CatalogueMaterial,
  IndexedMaterial,
  RecommendationTag,
  SelectionIntent,
  SelectionProfile,
} from '@/domain/catalogue/types';
import { isLowMood } from '@/domain/moods/needTags';
import { todaysMood } from '@/domain/moods/todaysMoods';
import { persons } from '@/domain/pair/persons';
import {
  myNuancesAnswered,
  myNuancesOptions,
  myNuancesQuestions,
} from '@/domain/questionnaire/questionnaire';
import type { MoodRecord } from '@/domain/records/moods';
import type { PairState, Person } from '@/domain/records/pairState';
import type { MyNuances, MyNuancesAnswer } from '@/domain/records/preferences';

/** How the questionnaires of the two partners change which activities are proposed. */

// What an activity is like, in the words of the questionnaire

export type NuanceSignals = {
  /** The ways in which the activity does people good, such as listening or hugs. */
  methods: ReadonlySet<SelectionIntent>;
  profile: SelectionProfile;
  conversation: boolean;
  advice: boolean;
  /** The two do something together, beyond talking. */
  jointAction: boolean;
  talk: boolean;
  play: boolean;
  flirt: boolean;
};

/**
 * Ids of activities in which people say or write kind words to each other. The catalogue doesn't mark these activities.
 * An id counts only while the activity has its original text, since an update of the catalogue may replace it.
 */
const wordsIds = new Set([
  'content-check-in-us-06',
  'content-collection-34-20',
  'content-collection-38-13',
  'content-collection-05-02',
  'content-collection-05-05',
  'content-collection-05-10',
  'content-collection-05-14',
  'content-collection-17-04',
  'content-collection-17-08',
  'content-collection-17-13',
  'content-collection-31-10',
]);
const presenceId = 'content-check-in-come-here-05';
const adviceId = 'content-fun-advice-11';
const fixedMethods = new Map<string, SelectionIntent[]>([
  ['activity-21-5', ['novelty', 'presence']],
  ['activity-24-5', ['surprise', 'novelty']],
]);

const authoredMaterials = new Map(authoredCatalogue.materials.map((material) => [material.id, material]));

function authoredUnchanged({ id, prompt, format, interaction }: CatalogueMaterial): boolean {
  const authored = authoredMaterials.get(id);
  return (
    authored !== undefined &&
    authored.prompt === prompt &&
    authored.format === format &&
    authored.interaction === interaction
  );
}

const jointMethods: readonly SelectionIntent[] = ['help', 'hugs', 'kisses', 'massage', 'touch', 'outdoors'];
const conversationFormats = ['text', 'choice', 'person', 'voice'];

export function nuanceMaterialSignals(material: IndexedMaterial): NuanceSignals {
  const profile = materialSelectionProfile(material);
  const tags = material.collectionIds.map((id) => catalogueCollection(id)?.recommendationTags);
  const leadsTo = (tag: RecommendationTag) => tags.some((each) => each?.primary === tag);
  const tagged = (tag: RecommendationTag) => leadsTo(tag) || tags.some((each) => each?.secondary === tag);
  const oneWay = material.interaction === 'one-way';
  const authored = authoredUnchanged(material);

  let methods = new Set(material.selectionProfile?.intents);
  if (methods.size === 0) {
    if (authored && wordsIds.has(material.id)) methods.add('words');
    if (authored && material.id === presenceId) methods.add('presence');
    if (leadsTo('play')) methods.add('humor');
    if (!material.date && !oneWay && leadsTo('support')) methods.add('listening');
    if (material.date && !profile.home) methods.add('outdoors');
    if (material.date && profile.adventure) methods.add('novelty');
  }
  const fixed = authored && fixedMethods.get(material.id);
  if (fixed) methods = new Set(fixed);

  const conversation = !material.date && !oneWay && conversationFormats.includes(material.format);
  return {
    methods,
    profile,
    conversation,
    advice: authored && material.id === adviceId,
    jointAction:
      material.date === true ||
      material.format === 'scenario' ||
      jointMethods.some((method) => methods.has(method)),
    talk: conversation && tagged('talk'),
    play: methods.has('humor') || tagged('play'),
    flirt: methods.has('flirt') || tagged('flirt'),
  };
}

let fingerprint: { materials: readonly IndexedMaterial[]; text: string } | undefined;

/** A text that changes with everything in the catalogue by which activities are selected. */
export function nuanceCatalogueContext(): string {
  // Every change of the catalogue replaces the list.
  if (fingerprint?.materials !== catalogueMaterials) {
    let hash: number | undefined;
    for (const material of catalogueMaterials) hash = hashUnits(signalsText(material), hash);
    fingerprint = { materials: catalogueMaterials, text: `nuances-v1:${hash ?? hashUnits('')}` };
  }
  return fingerprint.text;
}

/** A device stores a hash of these texts and compares it later, so the order of the entries has to stay. */
function signalsText(material: IndexedMaterial): string {
  const { methods, profile, conversation, advice, jointAction, talk, play, flirt } =
    nuanceMaterialSignals(material);
  const { energy, gentle, adventure, sexual, home, preparation, intents } = profile;
  return JSON.stringify([
    material.id,
    material.interaction ?? null,
    { energy, gentle, adventure, sexual, home, preparation, intents },
    [...methods].sort(),
    conversation,
    advice,
    jointAction,
    talk,
    play,
    flirt,
  ]);
}

// Whose questionnaire counts

type Questionnaires = Pick<PairState, 'activePerson' | 'personalNuances'>;

function usable(questionnaire: MyNuances | undefined): questionnaire is MyNuances {
  const answers = questionnaire?.version === 1 ? questionnaire.answers : undefined;
  return (
    Array.isArray(answers) && answers.length === myNuancesQuestions.length && answers.every(usableAnswer)
  );
}

function usableAnswer(answer: MyNuancesAnswer | null, index: number): boolean {
  if (!Array.isArray(answer?.choices) || typeof answer.text !== 'string') return false;
  const options = myNuancesOptions(index, answer.choices).map(({ id }) => id);
  return myNuancesAnswered(answer) && answer.choices.every((choice) => options.includes(choice));
}

/** The questionnaires that count for the active person. Without their own, the partner's doesn't count either. */
export function recommendationNuances(state: Questionnaires): Partial<Record<Person, MyNuances>> {
  if (!usable(state.personalNuances[state.activePerson])) return {};
  const found: Partial<Record<Person, MyNuances>> = {};
  for (const person of persons) {
    const questionnaire = state.personalNuances[person];
    if (usable(questionnaire)) found[person] = questionnaire;
  }
  return found;
}

/** For each person, the sorted choices for the three questions, or null if their questionnaire doesn't count. */
export function nuancesRecommendationContext(state: Questionnaires): (string[][] | null)[] {
  const nuances = recommendationNuances(state);
  return persons.map((person) => nuances[person]?.answers.map(({ choices }) => [...choices].sort()) ?? null);
}

// How the questionnaires make an activity come up more or less often

type WeighedState = Questionnaires & Pick<PairState, 'moods'>;

/** How much more often an activity is proposed because of the questionnaires; 1 is as often as without. */
export function nuanceRecommendationWeight(
  state: WeighedState,
  material: IndexedMaterial,
  now: number = serverNow(),
): number {
  return nuanceWeights(state, now)(material);
}

const LIMIT = 4;
const WEIGHT_OF_UNWANTED = 0.125;

/** Gives `nuanceRecommendationWeight` for many activities. What depends only on the two people is worked out once. */
export function nuanceWeights(state: WeighedState, now: number): (material: IndexedMaterial) => number {
  const nuances = recommendationNuances(state);
  const known = persons.flatMap((person) => {
    const choices = nuances[person]?.answers.map((answer) => answer.choices);
    return choices ? [{ person, choices, mood: todaysMood(state, person, now) }] : [];
  });
  if (known.length === 0) return () => 1;

  return (material) => {
    const signals = nuanceMaterialSignals(material);
    let score = 0;
    let fans = 0;
    let unwanted = false;
    for (const { person, choices, mood } of known) {
      const [support = [], avoid = [], together = []] = choices;
      // A one-way activity is what the active person does for the partner, so only the partner's mood counts.
      const concerned = material.interaction !== 'one-way' || person !== state.activePerson;
      if (concerned && mood && needsCare(mood)) {
        score += careScore(support, avoid, mood, signals);
        unwanted ||= getsInTheWay(avoid, signals);
      }
      if (together.some((choice) => enjoyed(choice, signals))) fans += 1;
    }
    score += fans === 2 ? 3 : fans;
    const weight = 2 ** Math.max(-LIMIT, Math.min(score, LIMIT));
    return unwanted ? Math.min(weight, WEIGHT_OF_UNWANTED) : weight;
  };
}

const needsCare = (mood: MoodRecord) => isLowMood(mood) || mood.need === 'support' || mood.care === 'support';

/** The answers to «…мне помогает, когда ты…» that an activity can have among its `methods`. */
const supportMethods: readonly SelectionIntent[] = [
  'listening',
  'words',
  'help',
  'presence',
  'hugs',
  'humor',
];

function careScore(
  support: readonly string[],
  avoid: readonly string[],
  mood: MoodRecord,
  { methods, profile, conversation, jointAction }: NuanceSignals,
): number {
  const demanding = jointAction && profile.energy > 1;
  let score = 0;
  if (supportMethods.some((method) => support.includes(method) && methods.has(method))) score += 3;
  if (avoid.includes('questions') && conversation && mood.need !== 'talk') score -= 2;
  if (avoid.some((choice) => choice === 'insistence' || choice === 'pressure') && demanding) score -= 3;
  if (support.includes('space') && !mood.need && demanding) score -= 2;
  return score;
}

const touches: readonly SelectionIntent[] = ['hugs', 'kisses', 'massage', 'touch'];

function getsInTheWay(avoid: readonly string[], { methods, advice, jointAction }: NuanceSignals): boolean {
  return avoid.some((choice) => {
    switch (choice) {
      case 'humor':
        return methods.has('humor');
      case 'touch':
        return touches.some((method) => methods.has(method));
      case 'advice':
        return advice;
      case 'outing-pressure':
      case 'pressure':
        return jointAction && methods.has('outdoors');
      default:
        return false;
    }
  });
}

/** Whether an activity fits a `choice` from the questionnaire: something that a person loves doing together. */
function enjoyed(choice: string, { methods, profile, talk, play, flirt }: NuanceSignals): boolean {
  switch (choice) {
    case 'rest':
    case 'outdoors':
    case 'novelty':
      return methods.has(choice);
    case 'talk':
      return talk;
    case 'play':
      return play;
    case 'flirt':
      return flirt;
    case 'sex':
      return profile.sexual;
    default:
      return false;
  }
}
