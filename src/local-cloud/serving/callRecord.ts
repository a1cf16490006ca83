import { withoutSecretHeaders, withoutSecrets } from './secrets.ts';

export interface RecordedCall {
  server: 'backend' | 'website' | 'gateway' | 'store';
  /** As in `CallFault.call`. */
  call: string;
  atMs: number;
  /** Tokens are replaced by digests, which can be compared but not used. */
  headers: Record<string, string>;
  /** E-mail address of the account whose token came with the call. */
  account?: string;
  body?: unknown;
  /** Whether nothing in this cloud answers the call yet. */
  isUnserved?: true;
}

export interface CallRecord {
  add(call: RecordedCall): void;
  calls(name?: string): RecordedCall[];
  /** Resolves once `count` calls of this name have come since the start. */
  waitFor(name: string, count: number): Promise<RecordedCall[]>;
}

const KEPT_CALLS = 5000;

export function createCallRecord(): CallRecord {
  const calls: RecordedCall[] = [];
  const waiting = new Set<() => void>();
  const named = (name: string | undefined) =>
    name === undefined ? [...calls] : calls.filter((one) => one.call === name);

  return {
    add(call) {
      const headers = withoutSecretHeaders(call.headers);
      const body = withoutSecrets(call.call, call.body);
      calls.push({ ...call, headers, ...(body !== undefined && { body }) });
      if (calls.length > KEPT_CALLS) calls.shift();
      for (const check of [...waiting]) check();
    },
    calls: named,
    waitFor: (name, count) =>
      new Promise((resolve) => {
        const check = () => {
          const found = named(name);
          if (found.length < count) return;
          waiting.delete(check);
          resolve(found);
        };
        waiting.add(check);
        check();
      }),
  };
}
