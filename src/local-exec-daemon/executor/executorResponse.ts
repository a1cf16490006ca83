import type { JsonValue } from '@bufbuild/protobuf';
import type { Verdict } from '../../foundation/local-tools/decideUse.ts';

export type LocalToolOutcome =
  { status: 'failed'; error: string } | { status: 'done' | 'ask'; outputJson: string };

export interface MessagesTimings {
  daemonMs?: number | undefined;
  helperMs?: number | undefined;
  sqliteMs?: number | undefined;
}

export type ExecutorResponse = { requestId: string } & (
  | { kind: 'client'; message: JsonValue }
  | { kind: 'control'; message: JsonValue; cwdState?: string | undefined }
  /** A large file comes in several of these, all but the last with `hasMore`. */
  | { kind: 'file'; bytes?: Uint8Array | undefined; hasMore?: boolean }
  | { kind: 'file-error'; error: string }
  | { kind: 'messages-accepted' }
  | { kind: 'messages-consent-result'; verdict: Exclude<Verdict, { kind: 'allow' }> }
  | ({ kind: 'messages-result'; result: unknown } & MessagesTimings)
  | { kind: 'messages-error'; error: string }
  | { kind: 'local-tool-accepted'; permissionGranted?: boolean }
  | { kind: 'local-tool-permission-pending'; reason: string }
  | { kind: 'local-tool-result'; outcome: LocalToolOutcome }
);

/**
 * Takes the response at once, and never fails. A promise means that the transport is full: callers with much to send
 * wait for it, so that output and files don't pile up in memory.
 */
export type Respond = (response: ExecutorResponse) => void | Promise<void>;
