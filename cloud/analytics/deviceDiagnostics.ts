import { cloudCall } from '@/cloud/deviceCloud';
import { build } from '@/platform/build';
import { watchLifecycle } from '@/platform/lifecycle';
import { storage } from '@/platform/storage';
import { plainStore, readable } from '@/platform/storageTypes';
import { watchUncaughtErrors } from '@/platform/uncaughtErrors';
import { reportAnalyticsDiagnostic } from './deviceAnalytics';
import { createDiagnostics } from './diagnostics';

/** What this device reports about itself. */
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
