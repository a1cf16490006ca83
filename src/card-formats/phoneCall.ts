import { choice, flag, nonEmptyText, number, text } from '../foundation/validate/namedValidators.ts';
import { type Checked, rpcArray, rpcObject, rpcOptional } from '../foundation/validate/rpcValidator.ts';

const phoneCall = rpcObject({
  callId: nonEmptyText,
  /** Whom the Bot calls, and the number as people write it. */
  name: rpcOptional(text),
  toDisplay: text,
  status: choice('dialing', 'in_progress', 'ended'),
  connectedAtMs: rpcOptional(number),
  durationMs: rpcOptional(number),
  /** How a call ended: "answered", "no_answer", "failed", or what a later version knows. */
  outcome: rpcOptional(text),
  /** "handed_off": the user has taken it over. */
  endReason: rpcOptional(text),
  transferTargetName: rpcOptional(text),
  isTransferring: rpcOptional(flag),
  note: rpcOptional(rpcObject({ title: text, detail: rpcOptional(text) })),
  /** `url` names a file as that of an attachment does. `peaks` are its loudness, from 0 to 1. */
  recording: rpcOptional(
    rpcObject({
      status: choice('processing', 'ready', 'failed'),
      url: rpcOptional(text),
      peaks: rpcOptional(rpcArray(number)),
    }),
  ),
  /** Grows while the call goes on. */
  transcript: rpcOptional(rpcArray(rpcObject({ speaker: choice('agent', 'callee'), text, atMs: number }))),
  /** Until then, recording and transcript are kept. */
  expiresAtMs: rpcOptional(number),
});

/** A phone call that a Bot has placed. */
export type PhoneCall = Checked<typeof phoneCall>;

/** Absent when it is malformed. */
export function phoneCallOf({
  message,
}: {
  message: Readonly<Record<string, unknown>>;
}): PhoneCall | undefined {
  const read = phoneCall.check(message.call, []);
  return read.ok ? read.value : undefined;
}
