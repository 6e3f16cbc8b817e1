import { FunctionRegion, FunctionsHttpError } from '@supabase/supabase-js';

/** The result of a call by the Supabase client: the reply in `data`, or what went wrong in `error`. */
export type FunctionResult = { data: unknown; error: unknown };

const FUNCTION = 'brenta';
const aiOperations = new Set(['ai_status', 'ai_generate', 'ai_explain']);
const regions = new Set<string>(Object.values(FunctionRegion));

/** The operations that need the AI service run in its region. Other operations name no region. */
export function aiFunctionEndpoint(operation: string, region?: string): string {
  const place = region?.trim();
  if (!place || !aiOperations.has(operation) || place === FunctionRegion.Any || !regions.has(place)) {
    return FUNCTION;
  }
  return `${FUNCTION}?forceFunctionRegion=${encodeURIComponent(place)}`;
}

/** Calls an operation in its region and, if that region can't be reached, once more without a region. */
export async function invokeAiFunction(
  operation: string,
  region: string | undefined,
  call: (address: string) => Promise<FunctionResult>,
  signal: AbortSignal,
): Promise<FunctionResult> {
  const address = aiFunctionEndpoint(operation, region);
  const result = await call(address);
  const unreached = result.error && !(result.error instanceof FunctionsHttpError);
  return address === FUNCTION || signal.aborted || !unreached ? result : call(FUNCTION);
}
