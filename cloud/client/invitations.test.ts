/*
 * Checks how an invitation becomes a pairing status, and how requests for invitations are shared,
 * repeated and cut off. The request tests change the owner between the steps, since the class asks
 * for the current owner again before and after it creates something. The counter shows how often
 * an invitation was really made.
 */
import { InvitationRequests, invitationPair } from './invitations';

const invitation = { pair_id: 'pair', code: 'AB2CD3', expires_at: '2030-01-08T00:00:00Z' };

test('an invitation is as old as the part of its week that has passed', () => {
  const createdAt = Date.parse('2030-01-01T00:00:00Z');
  expect(invitationPair(invitation)).toEqual({ status: 'waiting', code: 'AB2CD3', createdAt });
  expect(invitationPair({ ...invitation, expires_at: 'infinity' })).not.toHaveProperty('createdAt');
});

describe('a request for an invitation', () => {
  let owner = 'anna';
  let created = 0;
  const currentOwner = () => owner;
  const create = async () => {
    created += 1;
    return invitation;
  };
  beforeEach(() => {
    owner = 'anna';
    created = 0;
  });

  test('is made once for everybody who waits, and anew after a failure', async () => {
    const requests = new InvitationRequests();
    const failing = requests.get('anna', null, currentOwner, () => Promise.reject(new Error('offline')));
    // The second caller gets the very same promise, so its own create function isn't called.
    expect(requests.get('anna', null, currentOwner, create)).toBe(failing);
    await expect(failing).rejects.toThrow('offline');
    // The failed request has left the map of pending ones by the time its rejection arrives here,
    // so this call starts a new one.
    expect(await requests.get('anna', null, currentOwner, create)).toBe(invitation);
    expect(await requests.get('anna', invitation, currentOwner, create)).toBe(invitation);
    expect(created).toBe(1);
  });

  test('ends when another user has taken over: before it, before it is sent, and before it is back', async () => {
    const requests = new InvitationRequests();
    await expect(requests.get('boris', null, currentOwner, create)).rejects.toThrow('ACCOUNT_CHANGED');
    // The request checks the owner in a later microtask, not during this call. So the change on
    // the next line still comes before anything is sent.
    const unsent = requests.get('anna', null, currentOwner, create);
    owner = 'boris';
    await expect(unsent).rejects.toThrow('ACCOUNT_CHANGED');
    expect(created).toBe(0);
    // Here the owner changes while the request is under way, so only the check after the answer
    // can notice it.
    const late = requests.get('boris', null, currentOwner, async () => {
      owner = 'anna';
      return invitation;
    });
    await expect(late).rejects.toThrow('ACCOUNT_CHANGED');
  });
});
