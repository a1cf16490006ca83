import type { MainEdgeHandlers } from '../hostArea.ts';
import type { OrvoBotPasskeyEnrollmentClient } from './clients/passkeyEnrollment.ts';
import type { PasskeyCeremonies } from './passkeyCeremony.ts';

export const passkeyHandlers = (passkeys: OrvoBotPasskeyEnrollmentClient, ceremonies: PasskeyCeremonies) =>
  ({
    startPasskeyEnrollment: passkeys.startEnrollment,
    verifyPasskeyEnrollmentCode: ({ code }) => passkeys.verifyEnrollmentCode(code),
    beginPasskeyRegistration: ({ enrollmentTicket }) => passkeys.beginRegistration(enrollmentTicket),
    listPasskeys: passkeys.list,
    revokePasskey: ({ credentialId }) => passkeys.revoke(credentialId),
    runPasskeyCeremony: ceremonies.run,
    cancelPasskeyCeremony: async ({ ceremonyId }) => ceremonies.cancel(ceremonyId),
  }) satisfies Partial<MainEdgeHandlers>;
