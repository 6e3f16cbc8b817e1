import { LONGEST_TEXT } from '@/domain/base/common';
import { withTimeZone } from '@/domain/base/localTime';
import type { SectionChange } from '@/domain/base/sectionChange';
import { isRecord, isText } from '@/domain/base/shapes';
import type { Invitation } from '@/domain/records/account';
import type { ChatScope } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import type { PairReply } from '@/store/functionContract';
import type { Account, Membership } from './accounts';
import { mayShowFiles, referencesIn, uploadedPath } from './mediaReferences';
import { perspectiveOf } from './pairs/changePair';
import type { PairTurn } from './pairs/pairTurn';
import { isHosts } from './pairs/people/places';
import { cutPage, type PageRequest } from './pairs/state/chatPage';
import { isGames } from './pairs/state/gameDetails';
import { isHole, summaryOf, type Told } from './pairs/state/longFields';
import { need } from './pairs/state/reading';
import { changeSince } from './pairs/state/sectionPieces';
import { type Section, sectionOf } from './pairs/state/sections';
import { type SharedState, stateFor } from './pairs/state/sharedState';
import { reading, type StoredState } from './pairs/state/stateStore';
import { hashOf } from './pairs/state/tags';
import { project, viewerState } from './pairs/state/viewerState';
import type { Profile } from './profiles';
import { Refusal } from './refusal';
import type { Body } from './requestBody';
import type { Services } from './services';
import { storedJson } from './storedJson';

/**
 * The answer to most operations: the person, their pair, and of the pair's state what the phone doesn't have yet. The
 * phone says what it has by sending back the tags of the last answer.
 */
export async function snapshot(
  services: Services,
  account: Account,
  turn: PairTurn | null,
  body: Body = {},
): Promise<PairReply> {
  const work = () => answerFor(services, account, turn, body);
  if (!turn) return work();
  try {
    return await reading(services.database, turn.stored, work);
  } finally {
    turn.stored.texts.clear();
    turn.stored.dialogue.found.clear();
  }
}

function answerFor(services: Services, account: Account, turn: PairTurn | null, body: Body): PairReply {
  const { id, profile, scopeVersion } = account;
  const person = { profile: { id, ...profile, pair_scope_version: scopeVersion } };
  if (!turn) return { ...person, mediaUrls: addresses(services, [profile.avatar]) };

  const { membership } = turn;
  const request = readRequest(body);
  const { sections, sectionTags, stateTag, ...shown } = describeState(services, turn, request);
  const avatars = [profile.avatar, membership.partner?.profile.avatar];
  const { revision } = membership;
  const mediaTag = hashOf([...avatars, shown.mediaTag].join());
  const missing =
    request.knownTag === stateTag
      ? undefined
      : whatIsMissing(sections, sectionTags, request, turn.stored.texts);
  const media = () => {
    if (request.knownMediaTag === mediaTag) return {};
    // A phone that has nothing yet gets the whole state, and the addresses of all its files.
    if (missing && Object.keys(request.sectionTags).length === 0)
      return { mediaUrls: addresses(services, [...avatars, ...missing.media]) };
    // The phone already has the addresses of what it keeps. They never change, so only those of new files are sent.
    return request.takesChanges && request.knownMediaTag
      ? { moreMediaUrls: addresses(services, [...avatars, ...(missing?.media ?? [])]) }
      : { mediaUrls: addresses(services, [...avatars, ...filesOf(sections, turn.stored.texts)]) };
  };
  const answer: PairReply = {
    ...person,
    pair: pairOf(membership),
    // Sent even if the state hasn't changed: whether the earlier partner may return (`mayReturn`) can change without it.
    invitation: membership.invitation ? invitationOf(membership, membership.invitation) : undefined,
    revision,
    signalRevision: revision,
    stateTag,
    mediaTag,
    ...media(),
  };
  if (!missing) return { ...answer, notModified: true };

  const { whole, changes } = missing;
  return {
    ...answer,
    ...(Object.keys(request.sectionTags).length > 0 ? { sections: whole } : { state: whole as PairState }),
    ...(Object.keys(changes).length > 0 && { sectionChanges: changes }),
    sectionTags,
  };
}

type Field = {
  field: string;
  value: unknown;
  tag: string;
  /** A hash of the references to its files. */
  files: string;
  /** Whether the phone gets it exactly as it is stored. Then the server need not parse it. */
  asStored: boolean;
  /** Describes the value, which has to be read for that. */
  section: () => Section;
};

type Texts = StoredState['texts'];

function filesOf(sections: Field[], texts: Texts): string[] {
  needRead(sections, texts);
  const files = sections.flatMap(({ field, section }) => texts.get(field)?.files ?? section().media);
  return [...new Set(files)];
}

/**
 * Asks at once for all fields that aren't read yet, since the work begins anew after each call of `need`.
 */
function needRead(sections: Field[], known: Texts) {
  const holes = sections.filter(({ field, value }) => isHole(value) && !known.has(field));
  const names = (asStored: boolean) =>
    holes.flatMap((each) => (each.asStored === asStored ? [each.field] : []));
  if (holes.length > 0) need({ fields: names(false), texts: names(true) });
}

/** The fields that the phone lacks or has in another version, and references to the uploaded files in them. */
function whatIsMissing(
  sections: Field[],
  tags: Record<string, string>,
  { sectionTags, takesChanges }: SnapshotRequest,
  texts: Texts,
) {
  const whole: Record<string, unknown> = {};
  const changes: Record<string, SectionChange> = {};
  const media: string[][] = [];
  const missing = sections
    .filter(({ field }) => sectionTags[field] !== tags[field])
    // A change can only be found in a field that was parsed, so its stored text isn't enough.
    .map((each) => ({ ...each, asStored: each.asStored && !(takesChanges && sectionTags[each.field]) }));
  needRead(missing, texts);
  for (const { field, value, section } of missing) {
    const stored = isHole(value) && texts.get(field);
    if (stored) {
      whole[field] = storedJson(stored.text);
      media.push(stored.files);
      continue;
    }
    if (!sectionTags[field]) {
      const text = JSON.stringify(value);
      whole[field] = storedJson([text]);
      if (mayShowFiles(text)) media.push(referencesIn(value));
      continue;
    }
    const { entries, media: shown } = section();
    const change = takesChanges && entries && changeSince(sectionTags[field], entries);
    if (change) changes[field] = change;
    else whole[field] = value;
    // The phone needs the addresses of those files that the sent entries show. `shown` has only files that are shown:
    // somebody could type the name of a stranger's file into a text, and must not get its address.
    const sent = change ? new Set(referencesIn(change.parts)) : undefined;
    media.push(sent ? shown.filter((reference) => sent.has(reference)) : shown);
  }
  return { whole, changes, media: media.flat() };
}

/** The fields of the state as this person sees it, with a page of the dialogue in place of the dialogue. */
function describeState(services: Services, turn: PairTurn, request: SnapshotRequest) {
  const { membership, stored } = turn;
  const { timezone } = turn.account.profile;
  const projections = stored.projections[membership.slot];
  return withTimeZone(timezone, () => {
    const whole = stateFor(stored.state, perspectiveOf(services, turn));
    // Memoized: a phone that hears of nothing new asks for the same page again and again.
    const { selfName, partnerName, profileAges } = whole;
    const asked = JSON.stringify([request.page, selfName, partnerName, timezone]);
    const { known, ...page } = project(projections, 'page', [stored.state, asked], () =>
      cutPage(whole, stored.dialogue, request.page, projections),
    );
    const ages = project(projections, 'ages', [profileAges?.me, profileAges?.partner], () => profileAges);
    const watch = { now: services.now(), watched: request.watchedGames };
    const state = { ...viewerState(whole, projections, watch), ...page, profileAges: ages };
    const toldOf = (field: string) => {
      // A phone with an old game open also gets that game's details, such as its cards, which the summary leaves out.
      const isWatched = watch.watched.length > 0 && isGames(field);
      const summary = summaryOf(stored.state[field as keyof SharedState]);
      const holds = !isWatched && watch.now <= (summary?.until ?? watch.now);
      return holds ? summary?.[membership.slot] : undefined;
    };
    return project(projections, 'sections', [known, watch.watched.join(), ...Object.values(state)], () =>
      describe(state, known, toldOf),
    );
  });
}

function describe(state: PairState, known: number, toldOf: (field: string) => Told | undefined) {
  const sections = Object.entries(state).flatMap(([field, value]): Field[] => {
    if (value === undefined) return [];
    const section = () => sectionOf(value);
    const told = toldOf(field);
    if (told) return [{ field, value, section, ...told }];
    if (isHole(value)) need({ fields: [field] });
    const { tag, media } = section();
    return [{ field, value, section, tag, files: hashOf(media.join()), asStored: false }];
  });
  const sectionTags = Object.fromEntries(
    // The next request brings this tag back, and so says up to where the phone knows the dialogue.
    sections.map(({ field, tag }) => [field, field === 'chatPage' ? `${known}.${tag}` : tag]),
  );
  const stateTag = hashOf(JSON.stringify(sectionTags));
  return { sections, sectionTags, stateTag, mediaTag: hashOf(sections.map(({ files }) => files).join()) };
}

function pairOf(membership: Membership) {
  const { pairId, slot, partner, companion } = membership;
  const look = ({ nickname, gender, avatar }: Profile) => ({ nickname, gender, avatar });
  return {
    id: pairId,
    role: slot,
    connected: partner !== null,
    partner: partner && look(partner.profile),
    companion: companion ?? undefined,
    isNew: isHosts(membership) || undefined,
  };
}

export function invitationOf(
  membership: Membership,
  { code, expiresAt }: NonNullable<Membership['invitation']>,
): Invitation {
  const { pairId, stage, mayReturn } = membership;
  const end = new Date(expiresAt).toISOString();
  const invitation = { pair_id: pairId, code, expires_at: end };
  if (stage === 'open') return invitation;
  const behind = stage === 'common' ? 'history' : 'talk';
  return { ...invitation, stays_behind: behind, ...(mayReturn && { may_return: true }) };
}

/**
 * The address of each file, by its reference. It is written as JSON right away, without an object in between, since a
 * pair has many thousands of files after some years.
 */
function addresses({ media }: Services, references: (string | null | undefined)[]) {
  const pieces: string[] = [];
  for (const reference of new Set(references)) {
    const path = reference && uploadedPath(reference);
    if (path)
      pieces.push(`${pieces.length > 0 ? ',' : ''}"${reference}":${JSON.stringify(media.address(path))}`);
  }
  return storedJson<Record<string, string>>(['{', ...pieces, '}']);
}

// --- Reading what the phone asks for, and what it already has

type SnapshotRequest = {
  page: PageRequest;
  watchedGames: string[];
  sectionTags: Record<string, unknown>;
  knownTag: unknown;
  knownMediaTag: unknown;
  /** Whether it is enough to send the phone what has changed in a section, and the addresses of new files. */
  takesChanges: boolean;
};

const HELD = 500;
/** How many open games a request may name. A phone has only a few. */
const WATCHED = 100;

const isTextOrAbsent = (value: unknown) => value === undefined || typeof value === 'string';

/**
 * Reads what a phone says it has, and refuses what can't be answered. An operation that changes something calls this
 * first, so that nothing is changed if the answer would fail.
 */
export function readRequest({
  chatScope = {},
  chatHistoryIds,
  gameSessionIds,
  sectionTags = {},
  knownTag,
  knownMediaTag,
  changeSupport,
}: Body) {
  if (!isRecord(sectionTags) || !isScope(chatScope)) throw new Refusal('INVALID_REQUEST');
  if (!Object.values(sectionTags).every(isTextOrAbsent)) throw new Refusal('INVALID_REQUEST');
  if (chatHistoryIds !== undefined && !Array.isArray(chatHistoryIds)) throw new Refusal('INVALID_REQUEST');
  const held = chatHistoryIds?.filter((id) => typeof id === 'string').slice(-HELD);
  const known = Number(/^(\d+)\./.exec(String(sectionTags.chatPage))?.[1] ?? 0);
  // Limited, since each game of the pair is looked for in this list.
  const watchedGames = Array.isArray(gameSessionIds) ? gameSessionIds.filter(isText).slice(-WATCHED) : [];
  const page = { scope: chatScope, held, known };
  return { page, watchedGames, sectionTags, knownTag, knownMediaTag, takesChanges: changeSupport === true };
}

function isScope(value: unknown): value is ChatScope {
  if (!isRecord(value)) return false;
  const { anchor, direction, query } = value;
  const directions: unknown[] = [undefined, 'older', 'newer'];
  const isLong = isText(query) && query.length > LONGEST_TEXT;
  return isTextOrAbsent(anchor) && isTextOrAbsent(query) && !isLong && directions.includes(direction);
}
