import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { nonBlankText, textMatching } from '../../../foundation/validate/namedValidators.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { isPasskeyPagePath } from '../passkeyPages.ts';

const enrollmentCode = textMatching('6-digit enrollment code', (value) => /^\d{6}$/.test(value));
const pagePath = textMatching('relative path under /orvo-bot/passkey/', isPasskeyPagePath);

export const passkeyMethods = {
  startPasskeyEnrollment: rpcMethod<unknown>().noArgs,
  verifyPasskeyEnrollmentCode: rpcMethod<unknown>().args({ code: enrollmentCode }),
  beginPasskeyRegistration: rpcMethod<unknown>().args({ enrollmentTicket: nonBlankText }),
  listPasskeys: rpcMethod<unknown>().noArgs,
  revokePasskey: rpcMethod().args({ credentialId: nonBlankText }),
  runPasskeyCeremony: rpcMethod<unknown>().args({
    ceremonyId: nonBlankText,
    path: pagePath,
    token: nonBlankText,
    challengeId: rpcOptional(nonBlankText),
  }),
  cancelPasskeyCeremony: rpcMethod().args({ ceremonyId: nonBlankText }),
};
