import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { isDerivedNonce, logicalNonceOf } from './nonces.ts';
import type { OptimisticSend, Overlay } from './optimisticSends.ts';

export interface Echo {
  logicalNonce: string;
  send: OptimisticSend;
  /** The nonce that the send arrived under, which may be an earlier one than its own. */
  echoedNonce: string;
}

export const attachmentsUnder = (nonce: string, entries: readonly TranscriptEntry[]): TranscriptEntry[] =>
  entries.filter(({ kind, clientNonce }) => kind === 'user-attachment' && clientNonce === nonce);

/** The sends that the entries hold in full. A message arrives last, so it stands for its attachments. */
export function findEchoes(overlay: Overlay, entries: readonly TranscriptEntry[]): Echo[] {
  if (overlay.size === 0) return [];
  const echoes = new Map<string, Echo>();
  for (const { kind, clientNonce } of entries) {
    if (clientNonce === undefined) continue;
    const logicalNonce = logicalNonceOf(clientNonce);
    const send = overlay.get(logicalNonce);
    if (!send) continue;
    const isWhole =
      kind === 'message' ||
      (send.entries.every((own) => own.kind !== 'message') &&
        attachmentsUnder(clientNonce, entries).length >= send.entries.length);
    if (isWhole) echoes.set(logicalNonce, { logicalNonce, send, echoedNonce: clientNonce });
  }
  return [...echoes.values()];
}

export const isResentEcho = ({ clientNonce }: TranscriptEntry): boolean =>
  clientNonce !== undefined && isDerivedNonce(clientNonce);

/** The sends that went out under more than one nonce. */
export const resentNoncesOf = (overlay: Overlay, entries: readonly TranscriptEntry[]): Set<string> =>
  new Set(
    [...entries.map(({ clientNonce = '' }) => clientNonce), ...overlay.values().map(({ nonce }) => nonce)]
      .filter(isDerivedNonce)
      .map(logicalNonceOf),
  );

interface Attempt {
  nonce: string;
  hasMessage: boolean;
  attachments: number;
  lastIndex: number;
}

const completestFirst = (a: Attempt, b: Attempt) =>
  Number(b.hasMessage) - Number(a.hasMessage) || b.attachments - a.attachments || b.lastIndex - a.lastIndex;

/** When a send has arrived under several nonces, gives the entries of all attempts but one. */
export function supersededEchoes(
  resent: ReadonlySet<string>,
  overlay: Overlay,
  entries: readonly TranscriptEntry[],
): Set<TranscriptEntry> {
  const bySend = Map.groupBy(entries, ({ clientNonce = '' }) => logicalNonceOf(clientNonce));
  const superseded = new Set<TranscriptEntry>();
  for (const logical of resent) {
    const echoes = bySend.get(logical) ?? [];
    const chosen = overlay.get(logical)?.nonce ?? attemptsOf(echoes).toSorted(completestFirst)[0]?.nonce;
    for (const echo of echoes) if (echo.clientNonce !== chosen) superseded.add(echo);
  }
  return superseded;
}

const attemptsOf = (echoes: readonly TranscriptEntry[]): Attempt[] =>
  [...Map.groupBy(echoes, ({ clientNonce = '' }) => clientNonce)].map(([nonce, own]) => ({
    nonce,
    hasMessage: own.some(({ kind }) => kind === 'message'),
    attachments: attachmentsUnder(nonce, own).length,
    lastIndex: echoes.findLastIndex(({ clientNonce }) => clientNonce === nonce),
  }));
