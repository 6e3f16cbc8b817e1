import type { Body } from './requestBody';
import type { Caller, Services } from './services';

/** One request, with its sender known. The body holds whatever the phone has sent: check before use. */
export type Call = { services: Services; caller: Caller; body: Body };

export type Operation = (call: Call) => Promise<object>;
