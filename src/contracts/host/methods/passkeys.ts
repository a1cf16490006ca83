import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { nonBlankText, textMatching } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { isPasskeyPagePath } from '../passkeyPages.ts';

const enrollmentCode = textMatching('6-digit enrollment code', (value) => /^\d{6}$/.test(value));
const pagePath = textMatching('relative path under /orvo-bot/passkey/', isPasskeyPagePath);

export interface Passkey {
  credentialId: string;
  name: string;
  createdAtMs: number;
  lastUsedAtMs: number | null;
  deviceType: string;
  backedUp: boolean;
}

/** A step that the backend declined, with its text for the user. Each step names the problems that it can meet. */
export type EnrollmentProblem<Status extends string> = { status: Status | 'refused'; message: string };

type CodeSent = { status: 'sent' } | EnrollmentProblem<'cooldown'>;
type CodeVerified =
  { status: 'verified'; enrollmentTicket: string } | EnrollmentProblem<'rejected' | 'expired' | 'locked'>;
type RegistrationBegun =
  | { status: 'begun'; ceremony: { ceremonyId: string; ceremonyPath: string; ceremonyToken: string } }
  | EnrollmentProblem<'expired'>;

export const passkeyMethods = {
  startPasskeyEnrollment: rpcMethod<CodeSent>().noArgs,
  verifyPasskeyEnrollmentCode: rpcMethod<CodeVerified>().args({ code: enrollmentCode }),
  beginPasskeyRegistration: rpcMethod<RegistrationBegun>().args({ enrollmentTicket: nonBlankText }),
  listPasskeys: rpcMethod<Passkey[]>().noArgs,
  revokePasskey: rpcMethod().args({ credentialId: nonBlankText }),
  /** Answers once the user has confirmed; every other end is one of `PASSKEY_REFUSALS`. */
  runPasskeyCeremony: rpcMethod().args({
    ceremonyId: nonBlankText,
    path: pagePath,
    token: nonBlankText,
    challengeId: rpcOptional(nonBlankText),
  }),
  cancelPasskeyCeremony: rpcMethod().args({ ceremonyId: nonBlankText }),
};
