import type { FunctionSettings } from '@/server/functions/services';

/** The outside writer of selections that the settings name, if any. */
export const readAiWriter = (env: Record<string, string | undefined>): FunctionSettings['aiWriter'] =>
  env.AI_WRITER ? { address: env.AI_WRITER, key: env.AI_WRITER_KEY ?? '' } : undefined;
