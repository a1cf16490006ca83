import type { EdgeFailure } from './declaration.ts';

/** Refusals of the edge itself; handlers refuse with codes of their own. */
export const edgeCodes = {
  denied: 'edge/denied',
  invalidArguments: 'edge/invalid-arguments',
  handlerFault: 'edge/handler-fault',
  unknownMethod: 'edge/unknown-method',
  transport: 'edge/transport',
  envelope: 'edge/envelope',
} as const;

/** A refused or failed call. A handler throws it to refuse, and the caller gets it with the same code and detail. */
export class EdgeCallFailure extends Error {
  override readonly name = 'EdgeCallFailure';
  readonly code: string;
  readonly detail: string;

  /** The caller's side knows the method and puts it into the message, for whoever reads a log. */
  constructor({ code, detail }: EdgeFailure, method?: string) {
    super(method === undefined ? detail : `${method}: ${detail}`);
    this.code = code;
    this.detail = detail;
  }
}
