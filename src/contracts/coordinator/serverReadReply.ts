/** The code of a refusal that the backend gives in words only. Asking again won't help. */
export const SERVER_REFUSED = 'server/refused';

/** The backend's answer to a question that the coordinator asked through the host. */
export type ServerReadReply =
  | { status: 'ok'; value: unknown }
  | { status: 'refused'; message: string; failureCode: string | null; retryAfterMs?: number }
  | { status: 'unavailable'; kind: string; message: string; failureMetadata?: unknown }
  /** `agent`: the server lacks the method for this Bot only. */
  | { status: 'unimplemented'; scope: 'agent' | 'server' };
