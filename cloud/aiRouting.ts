import { FunctionRegion, FunctionsFetchError, FunctionsRelayError } from '@supabase/supabase-js';

/** How the client reports a call: a reply, or one of its three kinds of failure. */
export type FunctionResult = { data: unknown; error: unknown };

const FUNCTION = 'brenta';
const aiOperations = new Set(['ai_status', 'ai_generate', 'ai_explain']);
const regions = new Set<string>(Object.values(FunctionRegion));

/** Selections are made near the service that writes them. Everything else goes wherever the service sends it. */
export function aiFunctionEndpoint(operation: string, region?: string): string {
  const place = region?.trim();
  if (!place || !aiOperations.has(operation) || place === FunctionRegion.Any || !regions.has(place)) {
    return FUNCTION;
  }
  return `${FUNCTION}?forceFunctionRegion=${encodeURIComponent(place)}`;
}

/** Tries once more without the region when that one cannot be reached. */
export async function invokeAiFunction(
  operation: string,
  region: string | undefined,
  call: (address: string) => Promise<FunctionResult>,
  signal: AbortSignal,
): Promise<FunctionResult> {
  const address = aiFunctionEndpoint(operation, region);
  const result = await call(address);
  const unreached =
    result.error instanceof FunctionsRelayError || result.error instanceof FunctionsFetchError;
  return address === FUNCTION || signal.aborted || !unreached ? result : call(FUNCTION);
}
