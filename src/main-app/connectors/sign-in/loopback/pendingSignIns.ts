import type { SuiteMemberResult } from '../../../../contracts/host/connectors.ts';
import type { Clock, Handle } from '../../../../foundation/clock.ts';
import type { TambErrorRecord } from '../../../../foundation/errors/tambError.ts';
import type { AdminBlock } from '../../../../foundation/mcp/adminBlock.ts';
import type { SlackThreadRef } from '../../../../foundation/model/connectors/slackThread.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';

/** What the backend says once it has the sign-in. */
export interface Completion {
  /** The backend keeps the account under this key. */
  accountKey?: string;
  suiteResult?: SuiteMemberResult[];
  devicePendingDetail?: string;
  /** Some providers ask for a second consent. */
  continueAuthorizationUrl?: string;
}

export interface SignInRejection {
  failureDetail: string;
  adminBlock?: AdminBlock;
  adminApproval?: true;
  /** The user has given it up in the app. */
  isGivenUp?: true;
}

/** Whoever began a sign-in hears of its end once. */
export interface SignInOwner {
  /** Hands the code to the backend, as the account that began the sign-in. */
  complete(of: { stateId: string; code: string }): Promise<Completion>;
  /** For reports. */
  onCallback(stateId: string, failure?: { error: TambErrorRecord; adminApprovalHelp?: string }): void;
  onAuthCompleted(stateId: string, completion: Completion): void;
  onAuthRejected(stateId: string, rejection: SignInRejection): void;
}

export interface LoopbackSignIn {
  authorizationUrl: string;
  serverName: string;
  slackThread?: SlackThreadRef | undefined;
  /** The user signs in with a Microsoft account of their own, which no organization governs. */
  isPersonalAccount?: boolean;
  lifetimeMs: number;
  owner: SignInOwner;
}

export interface PendingLoopbackAuth extends LoopbackSignIn {
  isCompleting: boolean;
  hasSteppedUp: boolean;
}

/** The sign-ins for which a browser may come back, by the `state` of their address. */
export interface PendingSignIns {
  get(stateId: string): PendingLoopbackAuth | undefined;
  add(stateId: string, signIn: LoopbackSignIn): void;
  drop(stateId: string): void;
  dropAll(): void;
  isEmpty(): boolean;
}

export function createPendingSignIns(clock: Clock, onDropped: () => void): PendingSignIns {
  const all = new Map<string, { signIn: PendingLoopbackAuth; expiry: Handle }>();
  const drop = (stateId: string) => {
    all.get(stateId)?.expiry.dispose();
    if (all.delete(stateId)) onDropped();
  };
  return {
    get: (stateId) => all.get(stateId)?.signIn,
    add(stateId, signIn) {
      all.get(stateId)?.expiry.dispose();
      all.set(stateId, {
        signIn: { ...signIn, isCompleting: false, hasSteppedUp: false },
        expiry: createDelayPolicy({ name: 'loopback-sign-in', delayMs: signIn.lifetimeMs, clock }).arm(() =>
          drop(stateId),
        ),
      });
    },
    drop,
    dropAll: () => [...all.keys()].forEach(drop),
    isEmpty: () => all.size === 0,
  };
}
