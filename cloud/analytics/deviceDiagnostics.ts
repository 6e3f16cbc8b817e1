import { cloudCall } from '@/cloud/deviceCloud';
import { build } from '@/platform/build/build';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { watchUncaughtErrors } from '@/platform/running/uncaughtErrors';
import { storage } from '@/platform/storage/storage';
import { plainStore, readable } from '@/platform/storage/storageTypes';
import { reportAnalyticsDiagnostic } from './deviceAnalytics';
import { createDiagnostics } from './diagnostics';

export const { setDiagnosticOwner, reportDiagnostic, flushDiagnostics, installDiagnostics } =
  createDiagnostics({
    call: cloudCall,
    storage: plainStore(storage, readable),
    platform: build.platform,
    release: build.revision,
    reportAnalyticsDiagnostic,
    watchLifecycle,
    watchUncaughtErrors,
  });
