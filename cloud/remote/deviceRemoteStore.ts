import { cloudCall, foregroundPolling, uploadActionMedia, watchRow } from '@/cloud/deviceCloud';
import { watchWebConnectionRecovery } from '@/platform/running/webConnection';
import { createRemoteStoreMaker } from './remoteStore';

/** Not in `deviceCloud.ts`, which every start loads: this loads the whole catalogue, which only a pair needs. */
export const makeRemoteStore = createRemoteStoreMaker({
  call: cloudCall,
  watchRow,
  uploadActionMedia,
  foregroundPolling,
  watchWebConnectionRecovery,
});
