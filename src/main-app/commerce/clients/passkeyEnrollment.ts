import { Code, ConnectError } from '@connectrpc/connect';
import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import type { EnrollmentProblem, Passkey } from '../../../contracts/host/methods/passkeys.ts';
import { PasskeyCeremonyStatus, PaymentsMethods } from '../../../proto/duzaziru/v1/payments_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import {
  type BotClientDeps,
  BotProtocolError,
  botClient,
  requireField,
} from '../../bot-services/clients/botClient.ts';
import { connectErrorDetail } from '../../bot-services/clients/connectErrorDetail.ts';

const PasskeyService = serviceOf('duzaziru.v1.OrvoBotService', PaymentsMethods);

export type CeremonyStatus = 'pending' | 'completed' | 'failed' | 'expired';

const CEREMONY_STATUSES = new Map<PasskeyCeremonyStatus, CeremonyStatus>([
  [PasskeyCeremonyStatus.PENDING, 'pending'],
  [PasskeyCeremonyStatus.COMPLETED, 'completed'],
  [PasskeyCeremonyStatus.FAILED, 'failed'],
  [PasskeyCeremonyStatus.EXPIRED, 'expired'],
]);

function passkeyCeremonyStatusOf(wire: PasskeyCeremonyStatus): CeremonyStatus {
  const status = CEREMONY_STATUSES.get(wire);
  if (!status) throw new BotProtocolError(`GetPasskeyCeremonyStatus returned an unknown status ${wire}`);
  return status;
}

/** The failures that a step expects become its problems; the rest are thrown. */
function problemOf<const Status extends string>(
  error: unknown,
  expected: Partial<Record<Code, Status>>,
): EnrollmentProblem<Status> {
  if (!(error instanceof ConnectError)) throw error;
  const status = expected[error.code] ?? (error.code === Code.PermissionDenied ? 'refused' : undefined);
  if (!status) throw error;
  return { status, message: connectErrorDetail(error) ?? '' };
}

/** The passkeys with which the user approves purchases. */
export function createPasskeyEnrollmentClient(deps: BotClientDeps) {
  const { service, callOptions } = botClient(PasskeyService, deps);
  return {
    async startEnrollment(): Promise<ResultOf<'startPasskeyEnrollment'>> {
      try {
        await service().startPasskeyEnrollment({}, callOptions);
        return { status: 'sent' };
      } catch (error) {
        return problemOf(error, {
          [Code.ResourceExhausted]: 'cooldown',
          [Code.FailedPrecondition]: 'refused',
        });
      }
    },
    async verifyEnrollmentCode(code: string): Promise<ResultOf<'verifyPasskeyEnrollmentCode'>> {
      try {
        const reply = await service().verifyPasskeyEnrollmentCode({ code }, callOptions);
        const enrollmentTicket = requireField(
          'VerifyPasskeyEnrollmentCode',
          'enrollment ticket',
          reply.enrollmentTicket,
        );
        return { status: 'verified', enrollmentTicket };
      } catch (error) {
        return problemOf(error, {
          [Code.InvalidArgument]: 'rejected',
          [Code.FailedPrecondition]: 'expired',
          [Code.ResourceExhausted]: 'locked',
        });
      }
    },
    async beginRegistration(enrollmentTicket: string): Promise<ResultOf<'beginPasskeyRegistration'>> {
      try {
        const { ceremonyId, ceremonyPath, ceremonyToken } = await service().beginPasskeyRegistration(
          { enrollmentTicket },
          callOptions,
        );
        requireField('BeginPasskeyRegistration', 'ceremony', ceremonyId && ceremonyToken);
        return { status: 'begun', ceremony: { ceremonyId, ceremonyPath, ceremonyToken } };
      } catch (error) {
        return problemOf(error, { [Code.FailedPrecondition]: 'expired', [Code.InvalidArgument]: 'expired' });
      }
    },
    async list(): Promise<Passkey[]> {
      const { passkeys } = await service().listPasskeys({}, callOptions);
      return passkeys.map(({ credentialId, name, deviceType, backedUp, createdAtMs, lastUsedAtMs }) => ({
        credentialId,
        name,
        deviceType,
        backedUp,
        createdAtMs: Number(createdAtMs),
        lastUsedAtMs: Number(lastUsedAtMs) || null,
      }));
    },
    async revoke(credentialId: string): Promise<void> {
      await service().revokePasskey({ credentialId }, callOptions);
    },
    async readCeremonyStatus(ceremonyId: string, signal: AbortSignal): Promise<CeremonyStatus> {
      const { status } = await service().getPasskeyCeremonyStatus({ ceremonyId }, { ...callOptions, signal });
      return passkeyCeremonyStatusOf(status);
    },
  };
}

export type OrvoBotPasskeyEnrollmentClient = ReturnType<typeof createPasskeyEnrollmentClient>;
