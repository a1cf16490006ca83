import type { ArgsOf, ResultOf } from '../../../contracts/host/mainEdge.ts';

/** The address that gets the code, which proves whose phone it is. */
export type LinkAddress = ArgsOf<'sendOrvoBotMessagingPhoneCode'>['address'];
export type SendCodeResult = ResultOf<'sendOrvoBotMessagingPhoneCode'>;
export type ConfirmCodeResult = ResultOf<'confirmOrvoBotMessagingPhoneCode'>;
export type AddressMode = 'phone' | 'apple_id_email';

export interface SentCode {
  codeId: string;
  maskedAddress: string;
  /** The number under which the Bot is texted. */
  lineNumber: string;
  resendAfterMs: number;
}

export type CodeProblem =
  | { kind: 'wrong_code'; triesLeft: number }
  | { kind: 'link_failed' | 'confirm_limited' | 'resend_failed' }
  | { kind: 'rate_limited'; retryAfterMs: number | null };

interface CodeFacts {
  address: LinkAddress;
  sent: SentCode;
  /** How many codes this address has been sent. */
  sends: number;
}

export type LinkStep =
  | { kind: 'enter_address'; mode: AddressMode; problem: 'invalid' | null }
  | ({ kind: 'enter_code'; problem: CodeProblem | null } & CodeFacts)
  | ({ kind: 'didnt_get_it' } & CodeFacts)
  | ({ kind: 'code_ended'; reason: 'expired' | 'too_many_tries' } & CodeFacts)
  | ({ kind: 'move_confirm'; code: string } & CodeFacts)
  | {
      kind: 'linked';
      maskedAddress: string;
      lineNumber: string | null;
      arrivedAsSms: boolean;
      wasAlreadyLinked: boolean;
    }
  | { kind: 'linked_elsewhere'; address: LinkAddress; maskedAddress: string }
  | { kind: 'rate_limited'; address: LinkAddress; retryAfterMs: number | null }
  | { kind: 'no_line' | 'unavailable' }
  | {
      kind: 'send_failed';
      address: LinkAddress;
      sends: number;
      lineNumber: string | null;
      retryAfterMs: number | null;
    };

export type LinkEvent =
  | { kind: 'switch_mode'; mode: AddressMode }
  | { kind: 'invalid_address' | 'didnt_get_it' | 'got_it' | 'change_number' }
  | { kind: 'sent'; address: LinkAddress; result: SendCodeResult }
  /** `sent`: the code that was confirmed, which needn't be the newest. */
  | { kind: 'confirmed'; code: string; sent: SentCode; result: ConfirmCodeResult };

/** After this many codes to one address, the dialog doesn't offer to send another. */
export const RESEND_LIMIT = 3;

export const FIRST_STEP: LinkStep = { kind: 'enter_address', mode: 'phone', problem: null };

const enterAddress = (address?: LinkAddress, problem: 'invalid' | null = null): LinkStep => ({
  kind: 'enter_address',
  mode: address?.kind === 'apple_id_email' ? 'apple_id_email' : 'phone',
  problem,
});

const valueOf = (address: LinkAddress) =>
  address.kind === 'phone' ? address.number : address.kind === 'prefill' ? address.prefillId : address.email;

const isSameAddress = (one: LinkAddress, other: LinkAddress) =>
  one.kind === other.kind && valueOf(one) === valueOf(other);

const sendsTo = (address: LinkAddress, step: LinkStep) =>
  'sends' in step && isSameAddress(step.address, address) ? step.sends : 0;

const factsOf = ({ address, sent, sends }: CodeFacts): CodeFacts => ({ address, sent, sends });

export function reduceLinkStep(step: LinkStep, event: LinkEvent): LinkStep {
  switch (event.kind) {
    case 'switch_mode':
      return { kind: 'enter_address', mode: event.mode, problem: null };
    case 'invalid_address':
      return step.kind === 'enter_address' ? { ...step, problem: 'invalid' } : step;
    case 'didnt_get_it':
      return step.kind === 'enter_code' ? { kind: 'didnt_get_it', ...factsOf(step) } : step;
    case 'got_it':
      return step.kind === 'didnt_get_it' ? { kind: 'enter_code', ...factsOf(step), problem: null } : step;
    case 'change_number':
      return enterAddress('address' in step ? step.address : undefined);
    case 'sent':
      return applySendResult(step, event.address, event.result);
    case 'confirmed':
      return applyConfirmResult(step, event);
  }
}

function applySendResult(step: LinkStep, address: LinkAddress, result: SendCodeResult): LinkStep {
  const sends = sendsTo(address, step);
  const failed = { kind: 'send_failed', address, sends, retryAfterMs: null } as const;
  switch (result.kind) {
    case 'sent': {
      const { codeId, maskedAddress, lineNumber, resendAfterMs } = result;
      const sent = { codeId, maskedAddress, lineNumber, resendAfterMs };
      return { kind: 'enter_code', address, sent, sends: sends + 1, problem: null };
    }
    case 'already_linked':
      return {
        kind: 'linked',
        maskedAddress: result.maskedAddress,
        lineNumber: null,
        arrivedAsSms: false,
        wasAlreadyLinked: true,
      };
    case 'rate_limited':
      return applySendRateLimit(step, address, result.retryAfterMs);
    case 'no_line':
      return { kind: 'no_line' };
    case 'invalid_address':
      return applyInvalidAddress(step, address);
    case 'send_failed':
      return { ...failed, lineNumber: result.lineNumber };
    case 'unknown':
      return { ...failed, lineNumber: null };
  }
}

function applySendRateLimit(step: LinkStep, address: LinkAddress, retryAfterMs: number | null): LinkStep {
  // The code that was sent before still works.
  if (step.kind === 'enter_code' || step.kind === 'didnt_get_it')
    return { kind: 'enter_code', ...factsOf(step), problem: { kind: 'rate_limited', retryAfterMs } };
  if (step.kind === 'send_failed' && retryAfterMs !== null) return { ...step, retryAfterMs };
  return { kind: 'rate_limited', address, retryAfterMs };
}

function applyInvalidAddress(step: LinkStep, address: LinkAddress): LinkStep {
  if (address.kind !== 'prefill') return enterAddress(address, 'invalid');
  const isSame = 'sent' in step && isSameAddress(step.address, address);
  if (isSame && (step.kind === 'enter_code' || step.kind === 'didnt_get_it'))
    return {
      kind: 'enter_code',
      ...factsOf(step),
      sends: RESEND_LIMIT,
      problem: { kind: 'resend_failed' },
    };
  if (isSame && step.kind === 'code_ended') return { ...step, sends: RESEND_LIMIT };
  return enterAddress();
}

function applyConfirmResult(
  step: LinkStep,
  { code, sent, result }: Extract<LinkEvent, { kind: 'confirmed' }>,
): LinkStep {
  // The phone is linked, wherever the user has gone meanwhile.
  if (result.kind === 'linked')
    return {
      kind: 'linked',
      maskedAddress: sent.maskedAddress,
      lineNumber: result.lineNumber ?? sent.lineNumber,
      arrivedAsSms: result.arrivedAsSms,
      wasAlreadyLinked: false,
    };
  if (step.kind !== 'enter_code' && step.kind !== 'move_confirm') return step;
  const facts = factsOf(step);
  const withProblem = (problem: CodeProblem): LinkStep => ({ kind: 'enter_code', ...facts, problem });
  switch (result.kind) {
    case 'wrong_code':
      return result.triesLeft > 0
        ? withProblem({ kind: 'wrong_code', triesLeft: result.triesLeft })
        : { kind: 'code_ended', ...facts, reason: 'too_many_tries' };
    case 'expired':
    case 'too_many_tries':
      return { kind: 'code_ended', ...facts, reason: result.kind };
    case 'rate_limited':
      return withProblem({ kind: 'confirm_limited' });
    case 'needs_move_confirm':
      return { kind: 'move_confirm', ...facts, code };
    case 'linked_elsewhere':
      return { kind: 'linked_elsewhere', address: facts.address, maskedAddress: facts.sent.maskedAddress };
    case 'link_failed':
    case 'unknown':
      return withProblem({ kind: 'link_failed' });
  }
}
