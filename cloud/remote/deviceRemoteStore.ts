import { cloudCall, foregroundPolling, uploadActionMedia, watchRow } from '@/cloud/deviceCloud';
import { watchWebConnectionRecovery } from '@/platform/running/webConnection';
import { createRemoteStoreMaker } from './remoteStore';

/** In a module apart from `deviceCloud.ts`, because it loads the rules of a pair, and with them the whole catalogue. */
export const makeRemoteStore = createRemoteStoreMaker({
  call: cloudCall,
  watchRow,
  uploadActionMedia,
  foregroundPolling,
  watchWebConnectionRecovery,
});
