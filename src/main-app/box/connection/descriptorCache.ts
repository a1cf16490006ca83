import { readFileSync } from 'node:fs';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { writeFileAtomicSync } from '../../../foundation/durable/atomicWrite.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import {
  type BoxGatewayDescriptor,
  parseBoxGatewayDescriptor,
} from '../../../contracts/host/gatewayDescriptor.ts';

/** Remembers each account's last way to its box, so that the Bots are there before the backend has answered. */
export interface GatewayDescriptorCache {
  read(scope: AccountScope): BoxGatewayDescriptor | null;
  write(scope: AccountScope, descriptor: BoxGatewayDescriptor): void;
  remove(scope: AccountScope): void;
}

export interface DescriptorCacheOptions {
  path: string;
  /** Descriptors hold tokens: without encrypted storage, nothing is written or read. */
  codec: { isAvailable(): boolean; encrypt(text: string): Uint8Array; decrypt(bytes: Uint8Array): string };
  maxAgeMs?: number;
  clock: Clock;
}

interface Entry {
  savedAtMs: number;
  /** Base64 of the sealed descriptor. */
  encrypted: string;
}
type Entries = Readonly<Record<string, Entry>>;

const VERSION = 1;
/** Each command resolves the way to the box, and the file needn't be rewritten each time. */
const REWRITE_AFTER_MS = 60 * 60_000;

export function createGatewayDescriptorCache(options: DescriptorCacheOptions): GatewayDescriptorCache {
  const { path, codec, maxAgeMs = Number.POSITIVE_INFINITY, clock } = options;
  let latest: { scope: AccountScope; text: string; savedAtMs: number } | null = null;

  const read = () => {
    const text = attemptSync(() => readFileSync(path, 'utf8'));
    return text.ok ? entriesOf(parseJsonOrUndefined(text.value)) : {};
  };
  /** The way to the box is good whether or not it can be remembered. */
  const save = (entries: Entries) => {
    const saved = attemptSync(() =>
      writeFileAtomicSync(path, JSON.stringify({ version: VERSION, entries }), { mode: 0o600 }),
    );
    if (!saved.ok) reportDesktopEdgeFailure('gateway-descriptor', 'write', saved.error);
    return saved.ok;
  };

  return {
    read(scope) {
      const entry = codec.isAvailable() ? read()[scope] : undefined;
      if (!entry || clock.now() - entry.savedAtMs > maxAgeMs) return null;
      const opened = attemptSync(() => codec.decrypt(Buffer.from(entry.encrypted, 'base64')));
      return opened.ok ? parseBoxGatewayDescriptor(parseJsonOrUndefined(opened.value)) : null;
    },
    write(scope, descriptor) {
      if (!codec.isAvailable()) return;
      const text = JSON.stringify(parseBoxGatewayDescriptor(descriptor));
      const savedAtMs = clock.now();
      const isKnown = latest?.scope === scope && latest.text === text;
      if (isKnown && latest && savedAtMs - latest.savedAtMs < REWRITE_AFTER_MS) return;
      const sealed = attemptSync(() => Buffer.from(codec.encrypt(text)).toString('base64'));
      if (!sealed.ok) return reportDesktopEdgeFailure('gateway-descriptor', 'write', sealed.error);
      if (save({ ...read(), [scope]: { savedAtMs, encrypted: sealed.value } }))
        latest = { scope, text, savedAtMs };
    },
    remove(scope) {
      latest = null;
      const { [scope]: removed, ...others } = read();
      if (removed) save(others);
    },
  };
}

/** A file of another version has none, and a damaged entry is left out. */
function entriesOf(file: unknown): Entries {
  if (!isUnknownRecord(file) || file.version !== VERSION || !isUnknownRecord(file.entries)) return {};
  return Object.fromEntries(
    Object.entries(file.entries).filter((entry): entry is [string, Entry] => {
      const [, value] = entry;
      return (
        isUnknownRecord(value) && typeof value.savedAtMs === 'number' && typeof value.encrypted === 'string'
      );
    }),
  );
}
