import type { CloudOperation, CloudOperations } from '@/store/functionContract';
import type { Body } from './requestBody';
import type { Caller, Services } from './services';

/** One request, with its sender known. The body holds whatever the phone has sent: check before use. */
export type Call = { services: Services; caller: Caller; body: Body };

/** How an operation is carried out. `CloudOperations` says what the phones send for it, and what they rely on in return. */
export type Operation<Name extends CloudOperation> = (
  call: Omit<Call, 'body'> & { body: Unchecked<CloudOperations[Name]['sent']> },
) => Promise<CloudOperations[Name]['reply']>;

type Unchecked<Sent> = { [Field in keyof Sent]?: unknown };
