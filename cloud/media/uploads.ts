import type { CloudCall } from '@/cloud/client/functionContract';
import type { DeviceFiles } from '@/platform/filesTypes';
import type { KeyValueStore } from '@/platform/storageTypes';
import type { StoreAction } from '@/store/actions';
import { isLocalMedia, readLocalMedia } from './localMedia';

export type UploadServices = {
  call: CloudCall;
  files: DeviceFiles;
  storage: Pick<KeyValueStore, 'getItem' | 'setItem'>;
};

/** Longer addresses hold the picture itself. */
const LONGEST_RECORDED = 1500;
/** Each upload has two minutes. Forty photos at once would share a slow connection until none arrives in time. */
const AT_ONCE = 4;

export const uploadKey = (userId: string, address: string) => `brenta-uploaded:${userId}:${address}`;

export function createUploads({ call, files, storage }: UploadServices) {
  async function upload(address: string, userId: string): Promise<string> {
    const recordKey = address.length < LONGEST_RECORDED ? uploadKey(userId, address) : undefined;
    const recorded = recordKey && (await storage.getItem(recordKey));
    if (recorded) return recorded;
    const { uri } = await call('media', await readLocalMedia(files, address), userId);
    if (recordKey) await storage.setItem(recordKey, uri);
    return uri;
  }

  return {
    /** The reference of an uploaded picture. Any other address comes back as it is. */
    uploadProfilePhoto: async (address: string, userId: string): Promise<string> =>
      isLocalMedia(address) ? upload(address, userId) : address,

    /** The action with everything uploaded that it names, or a failure; the same action when there is nothing. */
    async uploadActionMedia(action: StoreAction, userId: string): Promise<StoreAction> {
      const references = new Map<string, string>();
      const found = new Set<string>();
      replaceMedia(action, (address) => {
        found.add(address);
        return address;
      });
      if (!found.size) return action;

      const left = [...found];
      const uploadNext = async () => {
        for (let address = left.shift(); address !== undefined; address = left.shift()) {
          references.set(address, await upload(address, userId));
        }
      };
      try {
        await Promise.all(Array.from({ length: AT_ONCE }, uploadNext));
      } finally {
        // After a failure the action is not sent, and the rest can wait for the next attempt.
        left.length = 0;
      }
      return replaceMedia(action, (address) => references.get(address) ?? address);
    },
  };
}

const ANSWER_MARK = 'activity-media:';
const addressFields = new Set(['uri', 'imageUri', 'avatar']);
/** The server makes these copies itself, from what the sender may read. */
const copies = new Set(['sharedNote', 'sharedWish']);

function replaceMedia<Value>(value: Value, replace: (address: string) => string): Value {
  const walk = (part: unknown, field: string): unknown => {
    if (typeof part === 'string') {
      if (addressFields.has(field)) return isLocalMedia(part) ? replace(part) : part;
      // What people write may begin like an answer.
      if (field === 'text' || !part.startsWith(ANSWER_MARK)) return part;
      const answer = recordAfterMark(part);
      return answer ? ANSWER_MARK + JSON.stringify(walk(answer, '')) : part;
    }
    if (typeof part !== 'object' || !part || copies.has(field)) return part;
    if (Array.isArray(part)) return part.map((each) => walk(each, field));
    return Object.fromEntries(Object.entries(part).map(([name, each]) => [name, walk(each, name)]));
  };
  return walk(value, '') as Value;
}

function recordAfterMark(text: string): unknown {
  try {
    return JSON.parse(text.slice(ANSWER_MARK.length));
  } catch {
    return undefined;
  }
}
