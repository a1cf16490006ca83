import { choice, text } from '../validate/namedValidators.ts';
import { isUnknownRecord } from '../validate/records.ts';
import {
  accepted,
  type Checked,
  rpcArray,
  type RpcCheckResult,
  rpcLiteral,
  rpcObject,
  rpcOptional,
  rpcUnion,
  rpcUnknown,
} from '../validate/rpcValidator.ts';

/** A browser in the box has its passkey requests signed on the user's computer, the provider. */
export const passkeyRelayPaths = {
  /** Takes a batch with "hello", and answers with the box's frames, one a line, until either side leaves. */
  connect: '/v1/passkeys/connect',
  frames: '/v1/passkeys/frames',
} as const;

export const PASSKEY_PING_MS = 10_000;
const PASSKEY_SILENCE_MS = 30_000;
export const MOST_MISSED_PINGS = Math.ceil(PASSKEY_SILENCE_MS / PASSKEY_PING_MS);

const requestId = text;
const ceremony = rpcObject({ kind: choice('get', 'create'), origin: text, optionsJson: text });
export type Ceremony = Checked<typeof ceremony>;

export const boxFrame = rpcUnion(
  rpcObject({ kind: rpcLiteral('welcome'), providerId: text }),
  rpcObject({ kind: rpcLiteral('ceremony'), requestId, ceremony }),
  rpcObject({ kind: rpcLiteral('cancel'), requestId }),
);

const PROVIDER_KINDS: readonly unknown[] = ['hello', 'stage', 'result', 'error', 'ping'];
const stage = { kind: rpcLiteral('stage'), requestId };
const providerFrame = rpcUnion(
  rpcObject({ kind: rpcLiteral('hello'), computerId: rpcOptional(text), label: rpcOptional(text) }),
  rpcObject({ ...stage, stage: rpcLiteral('grant'), outcome: choice('ok', 'declined', 'failed') }),
  rpcObject({ ...stage, stage: rpcLiteral('sign'), outcome: choice('ok', 'failed') }),
  rpcObject({ kind: rpcLiteral('result'), requestId, credentialJson: text }),
  rpcObject({ kind: rpcLiteral('error'), requestId, name: text, message: text, code: rpcOptional(text) }),
  rpcObject({ kind: rpcLiteral('ping') }),
);
export type ProviderFrame = Checked<typeof providerFrame>;

export interface FrameBatch {
  providerId?: string | undefined;
  frames: ProviderFrame[];
}
const envelope = rpcObject({ providerId: rpcOptional(text), frames: rpcArray(rpcUnknown()) });

/** Frames of unknown kinds are skipped; a malformed one of a known kind spoils the batch. */
export function readFrameBatch(value: unknown): RpcCheckResult<FrameBatch> {
  const batch = envelope.check(value, []);
  if (!batch.ok) return batch;
  const frames: ProviderFrame[] = [];
  for (const [index, frame] of batch.value.frames.entries()) {
    if (!isUnknownRecord(frame) || !PROVIDER_KINDS.includes(frame.kind)) continue;
    const checked = providerFrame.check(frame, ['frames', index]);
    if (!checked.ok) return checked;
    frames.push(checked.value);
  }
  return accepted({ ...batch.value, frames });
}

/** What the signer has to tell the user while it works. */
export const SIGNER_NOTICES = [
  'pin-blocked',
  'pin-not-set',
  'presence-required',
  'select-device',
  'uv-blocked',
  'uv-invalid',
] as const;
