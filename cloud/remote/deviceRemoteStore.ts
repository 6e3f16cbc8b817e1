import { cloudCall, foregroundPolling, uploadActionMedia, watchRow } from '@/cloud/deviceCloud';
import { watchWebConnectionRecovery } from '@/platform/running/webConnection';
import { createRemoteStoreMaker } from './remoteStore';

/** Apart from the rest of the device's cloud: it needs the rules of a pair, and those need the catalogue. */
export const makeRemoteStore = createRemoteStoreMaker({
  call: cloudCall,
  watchRow,
  uploadActionMedia,
  foregroundPolling,
  watchWebConnectionRecovery,
});
