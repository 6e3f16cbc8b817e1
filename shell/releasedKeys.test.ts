import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { scopeKey } from '@/cloud/account/accountCore';
import { PENDING_CODE_KEY } from '@/cloud/account/pendingCode';
import { snapshotKey } from '@/cloud/account/snapshotCache';
import { sessionKey } from '@/cloud/client/cloudProject';
import { uploadKey } from '@/cloud/media/uploads';
import { PUSH_TOKEN_KEY } from '@/cloud/notifications/pushRegistration';
import { outboxKey } from '@/cloud/outbox/outboxKey';
import { onboardingCompletionKey } from '@/features/onboarding/flow/onboardingCompletion';
import { cloudOnboardingKey } from '@/features/onboarding/flow/onboardingDraft';
import { deviceValueKey } from '@/host/device/deviceValues';
import { chatCacheKey } from '@/store/dialogue/chatHistoryCache';

test('an update finds what the version before it has left on the phone', () => {
  expect({
    outbox: outboxKey({ userId: 'USER', pairId: 'PAIR' }),
    'drafts and choices': deviceValueKey('USER', 'PAIR', 'me', 'NAME'),
    session: sessionKey({ address: 'https://project.supabase.co', key: 'sb_publishable_x', server: '' }),
    'answers of the onboarding': cloudOnboardingKey('USER'),
    'end of the onboarding': onboardingCompletionKey('USER'),
    invitation: PENDING_CODE_KEY,
    'uploaded file': uploadKey('USER', 'FILE'),
    'copy of the account': snapshotKey('USER'),
    'copy of the dialogue': chatCacheKey('OWNER'),
    'number of the pair': scopeKey('USER'),
    'push token': PUSH_TOKEN_KEY,
  }).toEqual(JSON.parse(readFileSync(join(__dirname, 'releasedKeys.json'), 'utf8')));
});
