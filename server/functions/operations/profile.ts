import { uploadedPath } from '@/server/functions/mediaReferences';
import type { Operation } from '@/server/functions/operation';
import { signalPair, withPair } from '@/server/functions/pairs/changePair';
import { ensurePair } from '@/server/functions/pairs/people/slots';
import { changeProfile, looksDifferent, type Profile, readProfile } from '@/server/functions/profiles';
import { Refusal } from '@/server/functions/refusal';
import type { Body } from '@/server/functions/requestBody';
import type { Database } from '@/server/functions/services';
import { snapshot } from '@/server/functions/snapshot';

export const profile: Operation<'profile'> = async ({ services, caller, body }) => {
  const { database } = services;
  await withPair(services, caller.id, async (account, turn) => {
    const changed = changeProfile(account.profile, body);
    if (changed.avatar !== account.profile.avatar) await checkAvatar(database, caller.id, changed);
    const save = async (db: Database) => {
      await saveProfile(db, caller.id, body);
      // Whoever has answered the questions has a pair, even if they are alone in it.
      if (!turn && changed.setup_step !== 'profile') await ensurePair(services, db, caller.id);
    };
    // The partner sees this change too, so the phones of both are told.
    if (turn && looksDifferent(account.profile, changed)) await signalPair(services, turn, save);
    else await database.transaction(save);
  });
  return withPair(services, caller.id, async (account, turn) => snapshot(services, account, turn));
};

/**
 * Two phones of one person may save different fields at the same time. So the profile is locked and read again, and
 * only the fields of this request change.
 */
export async function saveProfile(database: Database, userId: string, body: Body) {
  const [row] = await database.query<{ content: string }>(
    'SELECT content FROM profiles WHERE user_id = $1 FOR UPDATE',
    [userId],
  );
  if (!row) throw new Refusal('UNAUTHORIZED', 401);
  const content = JSON.stringify(changeProfile(readProfile(row.content), body));
  await database.query('UPDATE profiles SET content = $2 WHERE user_id = $1', [userId, content]);
}

async function checkAvatar(database: Database, userId: string, { avatar }: Profile) {
  if (!avatar) return;
  const uploaded = await database.query('SELECT FROM media WHERE path = $1 AND owner_id = $2', [
    uploadedPath(avatar),
    userId,
  ]);
  if (uploaded.length === 0) throw new Refusal('INVALID_MEDIA');
}
