import { serverNow } from '@/domain/base/clocks';
import { derivedId } from '@/domain/base/hash';
import { upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { moodProposalKey } from '@/domain/dialogue/messages';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { MaterialReference, MoodProposal } from '@/domain/records/moods';
import type { Note } from '@/domain/records/notes';
import type { PairState } from '@/domain/records/pairState';
import type { ActionOf } from '@/store/actions';
import { documentNote, legacyNodes, NOTE_NODE_LIMIT } from '@/store/notes/noteDocument';
import { normalizeNote } from '@/store/notes/noteOperations';
import { moodCandidates, moodContext } from './moodCandidates';
import { materialKey, materialSignature, resolveMoodMaterial } from './moodMaterials';
import { moodRecommendation } from './moodRecommendation';

/**
 * One partner proposes what the two moods recommend, the other one answers, both confirm that they did it,
 * and each may say whether to repeat it.
 */

/** Whether a proposal has an answer or a confirmation to come. */
export const isOpenProposal = ({ status }: Pick<MoodProposal, 'status'>): boolean =>
  status === 'pending' || status === 'accepted';

/** Whether a proposal still belongs to the moods of today, and its material is still what was proposed. */
export function isMoodProposalCurrent(
  state: PairState,
  proposal: MoodProposal,
  time: number = serverNow(),
): boolean {
  const { context, material, signature, status } = proposal;
  if (context !== moodContext(state, time)) return false;
  const candidate = resolveMoodMaterial(state, material, time, status !== 'pending');
  if (!candidate || signature !== materialSignature(candidate)) return false;
  return !isOpenProposal(proposal) || moodCandidates(state, time, [material]).length > 0;
}

/** Marks open proposals as expired if the moods or the material have changed. Their messages stay in the dialogue. */
export function expireMoodProposals(state: PairState, time: number): PairState {
  const stands = (proposal: MoodProposal) =>
    !isOpenProposal(proposal) || isMoodProposalCurrent(state, proposal, time);
  if (state.moodProposals.every(stands)) return state;
  return {
    ...state,
    moodProposals: state.moodProposals.map((proposal) =>
      stands(proposal) ? proposal : { ...proposal, status: 'expired' },
    ),
  };
}

export function nextRecommendation(state: PairState, context: string, time: number): PairState {
  if (context !== moodContext(state, time) || !moodRecommendation(state, time).candidate) return state;
  const { moodRotation } = state;
  const index = moodRotation.context === context ? moodRotation.index + 1 : 1;
  return { ...state, moodRotation: { context, index } };
}

/** Proposes what the proposer was shown, if that is still what the pair is recommended. */
export function propose(state: PairState, action: ActionOf<'MOOD_PROPOSE'>, time: number): PairState {
  const settled = expireMoodProposals(state, time);
  const { activePerson: by, moodProposals } = settled;
  const { context, candidate } = moodRecommendation(settled, time);
  if (action.context !== context || !candidate || action.key !== candidate.key) return state;
  if (moodProposals.some((proposal) => proposal.context === context && isOpenProposal(proposal)))
    return state;
  const id = derivedId(time, ['MOOD_PROPOSE', by, candidate.key], 6);
  // This very action has arrived before, and the partner has already answered its proposal.
  if (moodProposals.some((proposal) => proposal.id === id)) return state;

  const { ref, preparationBy } = candidate;
  const proposal: MoodProposal = {
    id,
    by,
    day: moodDayStamp(time),
    context,
    material: ref,
    signature: materialSignature(candidate),
    ...(preparationBy && { preparationBy }),
    status: 'pending',
    confirmedBy: [],
    createdAt: time,
  };
  const { chat, push } = voice.moodOffer(memberName(state));
  const key = moodProposalKey(id);
  return upsertDialogueEvent(
    { ...settled, moodProposals: [...moodProposals, proposal] },
    { kind: 'invitation', key, status: 'pending' },
    {
      text: chat,
      notificationText: push,
      targetId: key,
      moodProposalId: id,
      actor: by,
      notificationFor: otherPerson(by),
    },
    time,
  );
}

const findProposal = (state: PairState, id: string) =>
  state.moodProposals.find((proposal) => proposal.id === id);

function replaceProposal(state: PairState, proposal: MoodProposal, next: MoodProposal): PairState {
  return {
    ...state,
    moodProposals: state.moodProposals.map((other) => (other === proposal ? next : other)),
  };
}

export function respond(state: PairState, action: ActionOf<'MOOD_RESPOND'>, time: number): PairState {
  const { activePerson } = state;
  const { response } = action;
  if (response !== 'accepted' && response !== 'alternative' && response !== 'declined') return state;
  const proposal = findProposal(state, action.id);
  if (!proposal || proposal.by === activePerson || proposal.status !== 'pending') return state;
  if (!isMoodProposalCurrent(state, proposal, time)) return state;

  const answered = replaceProposal(state, proposal, { ...proposal, status: response });
  const text = voice.moodReply(memberName(state), response);
  return upsertDialogueEvent(
    response === 'accepted' ? answered : nextRecommendation(answered, proposal.context, time),
    { kind: 'invitation', key: moodProposalKey(proposal.id), status: response },
    {
      text,
      notificationText: text,
      moodProposalId: proposal.id,
      notificationFor: otherPerson(activePerson),
    },
    time,
    'latest',
  );
}

/** Notes that a partner has done what was proposed. The proposal is completed once both have said so. */
export function confirmProposal(state: PairState, id: string, time: number): PairState {
  const { activePerson } = state;
  const proposal = findProposal(state, id);
  if (proposal?.status !== 'accepted' || proposal.confirmedBy.includes(activePerson)) return state;
  if (!isMoodProposalCurrent(state, proposal, time)) return state;

  const confirmedBy = [...proposal.confirmedBy, activePerson];
  const both = confirmedBy.length === 2;
  const status = both ? 'completed' : 'accepted';
  const confirmed = replaceProposal(state, proposal, { ...proposal, confirmedBy, status });
  const { chat, push } = voice.moodConfirmed(memberName(state), both);
  return upsertDialogueEvent(
    both ? carryOut(confirmed, proposal.material, time) : confirmed,
    { kind: both ? 'result' : 'invitation', key: moodProposalKey(proposal.id), status },
    {
      text: chat,
      notificationText: push,
      moodProposalId: proposal.id,
      notificationFor: otherPerson(activePerson),
    },
    time,
    'latest',
  );
}

/** Marks the wish or list item as done that the two have carried out. */
function carryOut(state: PairState, { kind, id, itemId }: MaterialReference, time: number): PairState {
  if (kind === 'wish') {
    return {
      ...state,
      wishes: state.wishes.map((wish) => (wish.id === id ? { ...wish, done: true } : wish)),
    };
  }
  if (kind !== 'check') return state;
  return { ...state, notes: state.notes.map((note) => (note.id === id ? tick(note, itemId, time) : note)) };
}

function tick(note: Note, itemId: string | undefined, time: number): Note {
  const nodes = legacyNodes(note).map((node) =>
    node.type === 'check' && node.id === itemId ? { ...node, done: true } : node,
  );
  // An older note may have more lines than a document can hold. Its end would be lost, so the item isn't ticked.
  if (nodes.length > NOTE_NODE_LIMIT) return note;
  return { ...normalizeNote(documentNote(note, { title: note.title, nodes })), updatedAt: time };
}

export const FEEDBACK_LENGTH = 160;

/** Stores whether the person would like to do again what was proposed. Recommendations go by the latest answer. */
export function saveFeedback(state: PairState, action: ActionOf<'MOOD_FEEDBACK'>, time: number): PairState {
  const { activePerson: person, moodFeedback } = state;
  const { choice } = action;
  const proposal = findProposal(state, action.id);
  if (proposal?.status !== 'completed' || (choice !== 'repeat' && choice !== 'different')) return state;
  if (!resolveMoodMaterial(state, proposal.material, time)) return state;

  const own = moodFeedback.find((entry) => entry.proposalId === proposal.id && entry.person === person);
  if (own?.choice === choice) return state;
  const entry = {
    proposalId: proposal.id,
    person,
    materialKey: materialKey(proposal.material),
    choice,
    at: time,
  };
  const others = moodFeedback.filter((other) => other !== own);
  return { ...state, moodFeedback: [...others, entry].slice(-FEEDBACK_LENGTH) };
}
