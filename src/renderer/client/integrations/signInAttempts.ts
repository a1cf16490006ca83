/** One click on "Connect": its link is being made, is being opened, or is open in the browser. */
export type SignInAttempt =
  | { phase: 'minting'; attempt: number }
  | { phase: 'opening'; attempt: number; state: string }
  | { phase: 'open'; state: string };

/** `retired` attempts are no longer waited for, though their links may still come back. */
export interface SignInAttempts {
  live: readonly SignInAttempt[];
  retired: readonly SignInAttempt[];
}

export type SignInEvent =
  | { kind: 'click' | 'opened' | 'failed'; attempt: number }
  | { kind: 'minted'; attempt: number; state: string }
  | { kind: 'ended' | 'connected'; state: string };

export const NO_ATTEMPTS: SignInAttempts = { live: [], retired: [] };

/** A wait ends when its last live attempt came to nothing. One that connected ends it by the connection itself. */
export function stepSignInAttempts(
  { live, retired }: SignInAttempts,
  event: SignInEvent,
): SignInAttempts & { endsWait: boolean } {
  const isMeant = (each: SignInAttempt) =>
    'attempt' in event
      ? 'attempt' in each && each.attempt === event.attempt
      : 'state' in each && each.state === event.state;
  const moved = (move: (each: SignInAttempt) => SignInAttempt) => ({
    live: live.map((each) => (isMeant(each) ? move(each) : each)),
    retired,
    endsWait: false,
  });
  const others = {
    live: live.filter((each) => !isMeant(each)),
    retired: retired.filter((each) => !isMeant(each)),
  };
  const wasLast = live.length > 0 && others.live.length === 0;
  const isKnown = live.some(isMeant) || retired.some(isMeant);
  const allRetired = { live: [], retired: [...others.retired, ...others.live] };

  switch (event.kind) {
    case 'click':
      return { live: [...live, { phase: 'minting', attempt: event.attempt }], retired, endsWait: false };
    case 'minted':
      return moved((each) =>
        each.phase === 'minting' ? { ...each, phase: 'opening', state: event.state } : each,
      );
    case 'opened':
      return moved((each) => (each.phase === 'opening' ? { phase: 'open', state: each.state } : each));
    case 'failed':
      return { ...others, endsWait: wasLast };
    case 'ended':
      return isKnown ? { ...others, endsWait: wasLast } : { ...allRetired, endsWait: true };
    case 'connected':
      return { ...(isKnown ? allRetired : { live, retired }), endsWait: false };
  }
}
